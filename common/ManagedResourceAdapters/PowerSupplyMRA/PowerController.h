// Reads registers of the power controller, the microcontroller that manages the power supplies. The registers are read
// through the management processor, which requires a password of seven ASCII letters. The password is in the file
// "/etc/cim/PowerController.access". Registers can only be read if the file contains nothing but the password, belongs
// to root, and can't be read or written by other users.
#pragma once

#include "Logger.h"

#include <string>

// Sets `version` to the firmware version of the power controller, such as "1.2". Leaves it unchanged if the version
// can't be read.
void get_pic_version(Logger const& logger, std::string& version);

// Reads a register of a power supply or of another power-management device. If this fails, returns false and leaves
// `value` unchanged.
bool rd_tumultor_reg(Logger const& logger, unsigned short address, unsigned char bus, unsigned char reg,
                     unsigned short& value);
