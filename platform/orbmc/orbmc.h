// Access to the baseboard management controller (IPMI). Results are 0 for success, else an error code that BMC_strerror
// turns into text. Several handles may be open at once; one handle serves one thread at a time.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

enum {
    BMC_ERROR = -1, // no answer, or one that makes no sense
    BMC_NO_SUCH_VARIABLE = -2,
    BMC_NOT_READABLE = -11,   // the sensor has nothing to say: its device is absent or busy
    BMC_FRU_PARSEABLE = 0x601 // read with an error, the record holds what could be parsed
};

// Where a device sits. Byte 0: type (high four bits) and kind within the type; byte 2: number of the device itself;
// bytes 3 to 7: board, cell or blade, chassis, bay, cabinet. 0xFF: not set.
struct physloc_t {
    uint8_t bytes[8];
    friend bool operator==(physloc_t const&, physloc_t const&) = default;
};
inline constexpr physloc_t BMC_physloc_NULL = {{0x00, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};

// "85-FF-03-FF-FF-FF-FF-FF": 23 characters and the terminating zero. The reverse answers 0, or BMC_ERROR for other
// text.
void BMC_physloc_to_str(physloc_t const* location, char* text);
int BMC_str_to_physloc(char const* text, physloc_t* location);

// The maker's extension of a sensor data record, by its bytes; the bytes' meanings are the callers' business.
struct SDR_OEM_t {
    uint8_t bytes[64];
};

// A sensor data record.
struct SDR_entry_t {
    uint8_t recordType; // 1 full, 2 compact
    uint8_t sensorNumber;
    uint8_t entityId;
    uint8_t entityInstance;
    uint8_t sensorType;
    uint8_t eventReadingType;
    uint8_t units1; // bits 6-7 both set: no analog reading; bit 0: percentage
    uint8_t baseUnit;
    uint8_t modifierUnit;
    int16_t factorM;
    int16_t factorB;
    uint8_t upperNonCritical; // thresholds as raw readings
    uint8_t upperCritical;
    uint8_t upperNonRecoverable;
    std::string name;
    physloc_t location;
    SDR_OEM_t const* oem; // null when the record has no extension; lives as long as the handle
};

// A record of another type (8 entity association, 0x11 FRU locator, ...).
struct SDR_other_t {
    uint8_t recordType;
    // entity association
    uint8_t containerId;
    uint8_t containerInstance;
    uint8_t flags; // bit 7: the contained entities are two ranges
    uint8_t containedId[4];
    uint8_t containedInstance[4];
    // FRU locator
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
    uint8_t ipAddress[4]; // network order, as all of these
    uint8_t subnetMask[4];
    uint8_t gateway[4];
    uint8_t macAddress[6];
    uint32_t state; // 2: enabled
    std::string address;
    std::string hostName;
    std::string url;
};

// A handle, owned by the caller and filled by BMC_open.
struct BMC_t {
    uint32_t manufacturerId;
    uint16_t productId;
    uint8_t deviceId;
    bool isBlade;
    uint8_t partition;
    int partitionTable;               // the property that tells each cell's partition
    std::vector<SDR_entry_t> sensors; // order and indexes hold while the handle is open
    std::vector<SDR_other_t> others;
    std::vector<BMC_firmware_t> firmware;
    std::vector<BMC_nic_t> nics;
    std::vector<SDR_OEM_t> oem;
};

struct BMC_reading_t {
    uint16_t maskedStates;
    float value; // in the record's unit
    uint8_t raw[4];
};

// A field of an inventory record: bits 0 to 5 of its type/length byte count the characters that follow.
struct FRU_field_t {
    uint8_t typeLength;
    char text[64]; // not necessarily closed by a zero
};

struct FRU_t {
    FRU_field_t productName;
    FRU_field_t partNumber;
    FRU_field_t serialNumber;
    uint8_t memoryKind;
    uint64_t memorySize; // bytes
    uint8_t spd[256];
};

// An entry of the hardware event log, as the controller keeps it.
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

// Flags: 97 event log and variables; 98 the same and the sensor data records; 2 network interfaces and firmware. After
// a failure the record is not to be closed.
int BMC_open(BMC_t* bmc, int reserved, int flags);
void BMC_close(BMC_t* bmc);
char const* BMC_strerror(int code);

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading);
float BMC_sensor_convert_analog(uint8_t raw, SDR_entry_t const* sensor);

// The id of an entity's inventory record; reading an id that no record has fails. BMC_FRU_free follows every read, a
// failed one too.
int BMC_FRU_match(BMC_t* bmc, uint8_t entityId, uint8_t entityInstance, int kind, int reserved);
int BMC_FRU_read(BMC_t* bmc, int fruId, int flags, FRU_t* fru);
void BMC_FRU_free(FRU_t* fru);

// Variables that the controller keeps over restarts. Size: in the capacity, out the length.
int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size);
int BMC_EV_set(BMC_t* bmc, char const* name, void const* buffer, unsigned short size);

// Reads the entry whose number stands in the record, or the next one there is; number -1 when none is left.
int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved);
int BMC_ZEL_modify_entry(BMC_t* bmc, ZEL_entry_t const* entry);
int BMC_ZEL_append_entry(BMC_t* bmc, ZEL_entry_t const* entry, int reserved, int32_t* result);
int BMC_ZEL_clear_entire_log(BMC_t* bmc, int reserved);

// A raw request and its response.
int BMC_CmdRsp(BMC_t* bmc, uint8_t const* request, int length, uint8_t* response, int capacity);

// Cellular servers: the property's bytes, and the memory of one cell.
struct BMC_cellinfo_t {
    physloc_t location;
    uint8_t count;
    struct {
        uint8_t id;
        uint8_t sizeExponent; // 2^n MB
        uint8_t kind;         // 3: no module
        uint8_t marker;       // 0xFF: no socket
    } dimms[64];
};
int BMC_property_get(BMC_t* bmc, int property, int group, int reserved, int size, void* buffer);
int BMC_CellInfo_get(BMC_t* bmc, int cell, BMC_cellinfo_t* info);
