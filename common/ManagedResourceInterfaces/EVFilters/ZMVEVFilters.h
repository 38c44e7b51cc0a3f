// Flags that the BMC keeps over restarts: which devices are left out of the status and of the alerts.
#pragma once

#include <vector>

namespace ZMV {

// All users share one BMC handle. Only the server's own kind of management controller keeps these flags, any other
// counts as no BMC. Each operation opens the handle when it is closed, so a BMC that was away may come back.
//
// Who can do without the BMC needn't wait for it: getters wait for a second at most, then answer 3. What the BMC tells
// later is for the next one who asks.
//
// Results: 0 done; 2 no usable BMC; 3 not readable; 4 not written. Getters clear the list first and leave it empty on a
// failure; flags that the BMC does not hold yet are set. Setters take exactly as many flags as the getter gives.
class ZMVEVFilters {
public:
    ZMVEVFilters() = delete;

    // The first use opens the handle, the last one closes it. init answers 1 when there is no usable BMC; the use
    // counts nevertheless, so one close belongs to each init.
    static int init();
    static int close();

    static int getPSEVFilter(std::vector<bool>* flags); // 16
    static int setPSEVFilter(std::vector<bool> const& flags);
    static int getMPEVFilter(std::vector<bool>* flags); // 8
    static int setMPEVFilter(std::vector<bool> const& flags);
    static int getEthEVFilter(std::vector<bool>* flags); // 256
    static int setEthEVFilter(std::vector<bool> const& flags);

    // The memory modes as the ROM stores them, into a buffer of 256 bytes. Without them its first 4 bytes are 0xFF.
    static int get_iVMT_EV(unsigned char* buffer);
};

} // namespace ZMV
