##ss
globaltransform r3
screens 13
screen def 1 4
screentransform m
sep def 3 2 0 y1.5 c
sep rel 0 m
sep def 2 2 1 x1
sep rel 1 1r
screen rel 0 2
screen rel 0 3
screen rel 0 4
screen rel 0 5
screen rel 0 6
screen rel 0 7
screen rel 0 8
screen rel 0 10
screen rel 0 12
screen rel 0 15
screen rel 0 18
screen rel 0 20
endheader
012345