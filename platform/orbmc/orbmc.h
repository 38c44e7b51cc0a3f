// Access to the baseboard management controller (BMC), which monitors the server's hardware according to the IPMI
// standard. Functions that return an int return 0 on success, otherwise an error code. Several handles may be open at
// the same time, but only one thread at a time may use a handle.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

enum {
    BMC_ERROR = -1, // The BMC has not responded, has rejected the request, or has sent an invalid response.
    BMC_NO_SUCH_VARIABLE = -2,
    BMC_NOT_READABLE = -11,   // The sensor has no value at present, because its device is missing or busy.
    BMC_FRU_PARSEABLE = 0x601 // The inventory record contains errors. The fields that could be read are valid.
};

// The physical location of a device. Bytes that are not set are 0xFF. The bytes contain:
//   0  the type of device in the upper four bits, and the kind of device within this type in the lower four bits
//   1  the third hexadecimal digit of the device number, if there is one, as for some memory sockets
//   2  the device number, without its third hexadecimal digit
//   3  the number of the board
//   4  the number of the cell or blade
//   5  the number of the chassis
//   6  the number of the bay
//   7  the number of the cabinet
struct physloc_t {
    uint8_t bytes[8];
    friend bool operator==(physloc_t const&, physloc_t const&) = default;
};
inline constexpr physloc_t BMC_physloc_NULL = {{0x00, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};

extern "C" {
// Formats a location like this: "85-FF-03-FF-FF-FF-FF-FF". The buffer must have room for 24 bytes.
void BMC_physloc_to_str(physloc_t const* location, char* text);
// Parses a string with the format of BMC_physloc_to_str(). Returns BMC_ERROR if the string is invalid.
int BMC_str_to_physloc(char const* text, physloc_t* location);
} // extern "C"

// The data that the manufacturer has added to a sensor data record.
struct SDR_OEM_t {
    uint8_t bytes[64];
};

// A sensor data record (SDR), which describes a sensor. BMC_sensor_read() reads the value of the sensor.
struct SDR_entry_t {
    uint8_t recordType; // 1 full, 2 compact
    uint8_t sensorNumber;
    uint8_t entityId;
    uint8_t entityInstance;
    uint8_t sensorType;
    uint8_t eventReadingType;
    uint8_t units1; // bits 6 and 7 are both set: the sensor has only states, no value; bit 0: the value is a percentage
    uint8_t baseUnit;
    uint8_t modifierUnit;
    int16_t factorM;
    int16_t factorB;
    // The thresholds as raw readings. BMC_sensor_convert_analog() converts them to the unit of the sensor.
    uint8_t upperNonCritical;
    uint8_t upperCritical;
    uint8_t upperNonRecoverable;
    std::string name;
    physloc_t location;
    SDR_OEM_t const* oem; // null if the manufacturer has added no data; valid until the handle is closed
};

// A record that doesn't describe a sensor. The record type determines which members are used.
struct SDR_other_t {
    uint8_t recordType; // for example, 8: entity association, 0x11: FRU locator
    // An entity association assigns parts to a group of redundant parts. The members with "container" in their names
    // identify the group, and the members with "contained" in their names identify up to four parts.
    uint8_t containerId;
    uint8_t containerInstance;
    // If bit 7 is set, containedId and containedInstance don't contain single parts, but the first and the last part of
    // one or two ranges.
    uint8_t flags;
    uint8_t containedId[4];
    uint8_t containedInstance[4];
    // A FRU locator assigns an inventory record to a part. FRU stands for field-replaceable unit.
    uint8_t entityId;
    uint8_t entityInstance;
    int fruId;
    std::string name;
    physloc_t location;
};

struct BMC_firmware_t {
    std::string name;
    std::string version;
    uint8_t flag1;
    uint8_t flag2;
};

struct BMC_nic_t {
    // All arrays of bytes are in network order.
    uint8_t ipAddress[4];
    uint8_t subnetMask[4];
    uint8_t gateway[4];
    uint8_t macAddress[6];
    uint32_t state; // 2: enabled, otherwise disabled
    std::string address;
    std::string hostName;
    std::string url;
};

// A handle, through which the caller accesses the BMC. The caller owns this object, and BMC_open() sets its members.
struct BMC_t {
    uint32_t manufacturerId;
    uint16_t productId;
    uint8_t deviceId;
    bool isBlade;
    uint8_t partition;
    int partitionTable;               // the property in which BMC_property_get() finds the partition of each cell
    std::vector<SDR_entry_t> sensors; // doesn't change while the handle is open
    std::vector<SDR_other_t> others;
    std::vector<BMC_firmware_t> firmware;
    std::vector<BMC_nic_t> nics;
    std::vector<SDR_OEM_t> oem;
};

struct BMC_reading_t {
    uint16_t maskedStates; // one bit for each state; the meaning of the states depends on the kind of sensor
    float value;           // in the unit of the sensor
    uint8_t raw[4];
};

// A string in an inventory record.
struct FRU_field_t {
    uint8_t typeLength; // bits 0 to 5: the length of `text`
    char text[64];      // may lack a terminating zero
};

// The inventory record of a field-replaceable unit (FRU), such as a power supply or a memory module.
struct FRU_t {
    FRU_field_t productName;
    FRU_field_t partNumber;
    FRU_field_t serialNumber;
    uint8_t memoryKind;
    uint64_t memorySize; // bytes
    uint8_t spd[256];    // the data in which a memory module describes itself (serial presence detect)
};

// An entry of the hardware event log, in the binary format of the BMC.
#pragma pack(push, 1)
struct ZEL_entry_t {
    int32_t number;
    int32_t occurrenceCount;
    int32_t creationTime; // seconds since 1970
    int32_t updateTime;
    uint8_t byte16;
    uint8_t severity;
    uint16_t eventClass;
    uint16_t eventCode;
    uint16_t word22;
    uint8_t data[320];
};
#pragma pack(pop)
static_assert(sizeof(ZEL_entry_t) == 344);

extern "C" {

// Opens a handle. The flags determine what the handle can be used for:
//   97  the event log and variables
//   98  the event log, variables, sensors and inventory records
//   2   the lists of firmware images and network interfaces
// Don't close the handle if this function fails.
int BMC_open(BMC_t* bmc, int reserved, int flags);
void BMC_close(BMC_t* bmc);
char const* BMC_strerror(int code);

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading);
float BMC_sensor_convert_analog(uint8_t raw, SDR_entry_t const* sensor);

// Returns the ID of the inventory record of a part. If the part has no record, returns an ID that BMC_FRU_read()
// rejects.
int BMC_FRU_match(BMC_t* bmc, uint8_t entityId, uint8_t entityInstance, int kind, int reserved);
// Reads an inventory record. Call BMC_FRU_free() afterwards, even if this function has failed.
int BMC_FRU_read(BMC_t* bmc, int fruId, int flags, FRU_t* fru);
void BMC_FRU_free(FRU_t* fru);

// Reads a variable. Variables are stored in the BMC and survive a restart of the server. "size" must contain the size
// of the buffer, and is set to the number of bytes that have been copied.
int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size);
int BMC_EV_set(BMC_t* bmc, char const* name, void const* buffer, unsigned short size);

// Reads the event log entry with the number entry->number. If there is no such entry, reads the entry with the next
// higher number. After the last entry, sets entry->number to -1. Returns 0 in all these cases, and an error code on
// failure.
int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved);
int BMC_ZEL_modify_entry(BMC_t* bmc, ZEL_entry_t const* entry);
// Adds an entry to the event log and sets "result" to its number. Returns 0 or an error code.
int BMC_ZEL_append_entry(BMC_t* bmc, ZEL_entry_t const* entry, int reserved, int32_t* result);
int BMC_ZEL_clear_entire_log(BMC_t* bmc, int reserved);

// Sends the bytes of a request to the BMC, and reads the bytes of the response. Returns 0 or an error code.
int BMC_CmdRsp(BMC_t* bmc, uint8_t const* request, int length, uint8_t* response, int capacity);

// Describes the memory modules of one cell. Cellular servers consist of several cells, which are separate units with
// processors and memory.
struct BMC_cellinfo_t {
    physloc_t location;
    uint8_t count; // the number of used entries in "dimms"
    struct {
        uint8_t id;
        uint8_t sizeExponent; // The size is 2 to the power of this number, in MB.
        uint8_t kind;         // 3: the socket is empty
        uint8_t marker;       // 0xFF: there is no socket
    } dimms[64];
};
// Reads the bytes of a property of the server. Properties are identified by numbers. For example, the property with the
// number BMC_t::partitionTable begins with a byte for each cell. The lower six bits of this byte contain the number of
// the cell's partition. Returns 0 or an error code.
int BMC_property_get(BMC_t* bmc, int property, int group, int reserved, int size, void* buffer);
int BMC_CellInfo_get(BMC_t* bmc, int cell, BMC_cellinfo_t* info);

} // extern "C"
