// Reads and writes flags that the BMC stores permanently. Each flag belongs to one device. If the flag is false, the
// device is excluded from the status of the server (see InclusionFilter.h).
#pragma once

#include <vector>

namespace ZMV {

// The flags are in "environment variables" (EV) of the BMC. Only BMCs with the manufacturer ID of the supported servers
// have these variables. If the server has another BMC, the functions behave as if there were no BMC.
//
// Getters wait for the BMC for one second at most. If the BMC responds later, the next call returns the value. Setters
// wait for 10 seconds at most. If the BMC responds later, it still stores the flags, but until then all further calls
// of setters fail.
//
// All functions except init and close return:
// - 0: success
// - 2: there is no usable BMC
// - 3: reading failed, or the BMC didn't respond in time
// - 4: writing failed, the BMC didn't respond in time, or the number of flags was wrong
//
// If a getter fails, it clears the list. Flags that the BMC hasn't stored yet are true. A setter needs exactly as many
// flags as the getter returns.
class ZMVEVFilters {
public:
    ZMVEVFilters() = delete;

    // Keeps the BMC open until close is called, so that the other functions don't need to open it each time. Returns 0,
    // or 1 if there is no usable BMC. Call close once for each call of init, even if init has failed.
    static int init();
    static int close();

    static int getPSEVFilter(std::vector<bool>* flags); // 16 flags of power supplies
    static int setPSEVFilter(std::vector<bool> const& flags);
    static int getMPEVFilter(std::vector<bool>* flags); // 8 flags of the management processor
    static int setMPEVFilter(std::vector<bool> const& flags);
    static int getEthEVFilter(std::vector<bool>* flags); // 256 flags of Ethernet ports
    static int setEthEVFilter(std::vector<bool> const& flags);

    // Reads the memory modes (see MemoryMode), which the server's ROM stores in a variable of the BMC. The buffer must
    // have 256 bytes. If the variable can't be read or doesn't exist, the first 4 bytes are 0xFF.
    static int get_iVMT_EV(unsigned char* buffer);
};

} // namespace ZMV
