// Some drivers correct colours themselves unless their maker's support object switches that off in
// the device mode. No such object comes with the program; where none is installed nothing changes.
#pragma once

#include "printcom/job.h"

struct RXPC_IDriverSupport : virtual platform::Object {
    static constexpr platform::Guid id{
        "{635DF321-C382-11CF-8A2E-08002BE7F34D}"}; // Its class's too.
    using I = RXPC_IDriverSupport;

    virtual std::string DriverFile() { return Call<&I::DriverFile>(); }
    virtual void SetDriverFile(const std::string& path) { Call<&I::SetDriverFile>(path); }
    virtual std::string Device() { return Call<&I::Device>(); }
    virtual void SetDevice(const std::string& name) { Call<&I::SetDevice>(name); }
    virtual std::string Port() { return Call<&I::Port>(); }
    virtual void SetPort(const std::string& name) { Call<&I::SetPort>(name); }
    virtual platform::Bytes Mode() { return Call<&I::Mode>(); }
    virtual void SetMode(const platform::Bytes& mode) { Call<&I::SetMode>(mode); }
    virtual bool LoadDriver() { return Call<&I::LoadDriver>(); }
    virtual bool Adjust() { return Call<&I::Adjust>(); }

    using Members =
        platform::MemberList<platform::Property<&I::DriverFile, &I::SetDriverFile>,
                             platform::Property<&I::Device, &I::SetDevice>,
                             platform::Property<&I::Port, &I::SetPort>,
                             platform::Property<&I::Mode, &I::SetMode>,
                             platform::Method<&I::LoadDriver>, platform::Method<&I::Adjust>>;
};

// Replaces the mode of a calibrated job with the usual ink on such a driver.
void RXPC_AdjustDeviceMode(RXPC_Job& job, RXPC_ColourModeEnum colour);
