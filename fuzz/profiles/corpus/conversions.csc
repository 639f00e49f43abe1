input-dimensions 3
output-dimensions 3
nodes-per-side 2
input-space mine
output-space sRGB
endheader
pre-LUT-conversion-in YC1C2
pre-LUT-conversion-out Lab
post-LUT-conversion-in Lab
cc-table
1:2:3
1:2:3
1:2:3
1:2:3
1:2:3
1:2:3
1:2:3
1:2:3
