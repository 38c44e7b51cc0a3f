// Registers of the power controller, the microcontroller that manages the power supplies. The management processor
// reads them for whoever knows its access word: seven ASCII letters, alone in the file
// "/etc/cim/PowerController.access" that belongs to root and that nobody else may read or write. Without a sound file
// nothing can be read.
#pragma once

#include "Logger.h"

#include <string>

// The power controller's firmware version ("1.2"); the text stays as it was when it can't be had.
void get_pic_version(Logger const& logger, std::string& version);

// One register of a power-management device. The value is written only when the answer is true.
bool rd_tumultor_reg(Logger const& logger, unsigned short address, unsigned char bus, unsigned char reg,
                     unsigned short& value);
