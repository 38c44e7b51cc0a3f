// The Common Manageability Programming Interface (CMPI), the C interface between an object manager and its providers.
// The data types, return codes and function tables are those of the standard "Common Manageability Programming
// Interface (CMPI)", Issue 2.0, of The Open Group. The order of the functions in a table must not change. Some
// functions at the end of tables are left out, because the suite doesn't use them. A function pointer is null if the
// object manager doesn't support the function.
#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef uint8_t CMPIBoolean;
typedef uint16_t CMPIChar16;
typedef uint8_t CMPIUint8;
typedef uint16_t CMPIUint16;
typedef uint32_t CMPIUint32;
typedef uint64_t CMPIUint64;
typedef int8_t CMPISint8;
typedef int16_t CMPISint16;
typedef int32_t CMPISint32;
typedef int64_t CMPISint64;
typedef float CMPIReal32;
typedef double CMPIReal64;
typedef uint32_t CMPIVersion;
typedef uint32_t CMPICount;
typedef uint32_t CMPIFlags;

typedef uint16_t CMPIType;
enum {
    CMPI_null = 0,
    CMPI_boolean = 0x0002,
    CMPI_char16 = 0x0003,
    CMPI_real32 = 0x0008,
    CMPI_real64 = 0x000C,
    CMPI_uint8 = 0x0080,
    CMPI_uint16 = 0x0090,
    CMPI_uint32 = 0x00A0,
    CMPI_uint64 = 0x00B0,
    CMPI_sint8 = 0x00C0,
    CMPI_sint16 = 0x00D0,
    CMPI_sint32 = 0x00E0,
    CMPI_sint64 = 0x00F0,
    CMPI_instance = 0x1000,
    CMPI_ref = 0x1100,
    CMPI_args = 0x1200,
    CMPI_class = 0x1300,
    CMPI_filter = 0x1400,
    CMPI_enumeration = 0x1500,
    CMPI_string = 0x1600,
    CMPI_chars = 0x1700,
    CMPI_dateTime = 0x1800,
    CMPI_ptr = 0x1900,
    CMPI_ARRAY = 0x2000 // combined with the type of the elements
};

typedef uint16_t CMPIValueState;
enum {
    CMPI_goodValue = 0x0000,
    CMPI_nullValue = 0x0100,
    CMPI_keyValue = 0x0200,
    CMPI_notFound = 0x0400,
    CMPI_badValue = 0x8000
};

typedef enum _CMPIrc {
    CMPI_RC_OK = 0,
    CMPI_RC_ERR_FAILED = 1,
    CMPI_RC_ERR_ACCESS_DENIED = 2,
    CMPI_RC_ERR_INVALID_NAMESPACE = 3,
    CMPI_RC_ERR_INVALID_PARAMETER = 4,
    CMPI_RC_ERR_INVALID_CLASS = 5,
    CMPI_RC_ERR_NOT_FOUND = 6,
    CMPI_RC_ERR_NOT_SUPPORTED = 7,
    CMPI_RC_ERR_CLASS_HAS_CHILDREN = 8,
    CMPI_RC_ERR_CLASS_HAS_INSTANCES = 9,
    CMPI_RC_ERR_INVALID_SUPERCLASS = 10,
    CMPI_RC_ERR_ALREADY_EXISTS = 11,
    CMPI_RC_ERR_NO_SUCH_PROPERTY = 12,
    CMPI_RC_ERR_TYPE_MISMATCH = 13,
    CMPI_RC_ERR_QUERY_LANGUAGE_NOT_SUPPORTED = 14,
    CMPI_RC_ERR_INVALID_QUERY = 15,
    CMPI_RC_ERR_METHOD_NOT_AVAILABLE = 16,
    CMPI_RC_ERR_METHOD_NOT_FOUND = 17,
    CMPI_RC_DO_NOT_UNLOAD = 50,
    CMPI_RC_NEVER_UNLOAD = 51,
    CMPI_RC_ERR_INVALID_HANDLE = 60,
    CMPI_RC_ERR_INVALID_DATA_TYPE = 61,
    CMPI_RC_ERROR_SYSTEM = 100,
    CMPI_RC_ERROR = 200
} CMPIrc;

typedef struct _CMPIBroker CMPIBroker;
typedef struct _CMPIContext CMPIContext;
typedef struct _CMPIResult CMPIResult;
typedef struct _CMPIString CMPIString;
typedef struct _CMPIArray CMPIArray;
typedef struct _CMPIDateTime CMPIDateTime;
typedef struct _CMPIObjectPath CMPIObjectPath;
typedef struct _CMPIInstance CMPIInstance;
typedef struct _CMPIArgs CMPIArgs;
typedef struct _CMPIEnumeration CMPIEnumeration;
typedef struct _CMPISelectExp CMPISelectExp;

typedef struct _CMPIStatus {
    CMPIrc rc;
    CMPIString* msg;
} CMPIStatus;

typedef struct _CMPIValuePtr {
    void* ptr;
    CMPICount length;
} CMPIValuePtr;

typedef union _CMPIValue {
    CMPIUint64 uint64;
    CMPIUint32 uint32;
    CMPIUint16 uint16;
    CMPIUint8 uint8;
    CMPISint64 sint64;
    CMPISint32 sint32;
    CMPISint16 sint16;
    CMPISint8 sint8;
    CMPIReal64 real64;
    CMPIReal32 real32;
    CMPIBoolean boolean;
    CMPIChar16 char16;
    CMPIInstance* inst;
    CMPIObjectPath* ref;
    CMPIArgs* args;
    CMPISelectExp* filter;
    CMPIEnumeration* Enum;
    CMPIArray* array;
    CMPIString* string;
    char* chars;
    CMPIDateTime* dateTime;
    CMPIValuePtr dataPtr;
} CMPIValue;

typedef struct _CMPIData {
    CMPIType type;
    CMPIValueState state;
    CMPIValue value;
} CMPIData;

// CIM objects. The caller must release objects that are returned by functions named "new...", by "clone" and by the
// functions of CMPIBrokerFT. An object that is returned by a getter must not be released. It is valid until the object
// from which it was read is changed or released. Functions that differ from these rules have a comment.

typedef struct _CMPIStringFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIString*);
    CMPIString* (*clone)(const CMPIString*, CMPIStatus*);
    const char* (*getCharPtr)(const CMPIString*, CMPIStatus*);
} CMPIStringFT;
struct _CMPIString {
    void* hdl;
    const CMPIStringFT* ft;
};

typedef struct _CMPIArrayFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIArray*);
    CMPIArray* (*clone)(const CMPIArray*, CMPIStatus*);
    CMPICount (*getSize)(const CMPIArray*, CMPIStatus*);
    CMPIType (*getSimpleType)(const CMPIArray*, CMPIStatus*);
    CMPIData (*getElementAt)(const CMPIArray*, CMPICount index, CMPIStatus*);
    CMPIStatus (*setElementAt)(CMPIArray*, CMPICount index, const CMPIValue*, CMPIType);
} CMPIArrayFT;
struct _CMPIArray {
    void* hdl;
    const CMPIArrayFT* ft;
};

typedef struct _CMPIDateTimeFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIDateTime*);
    CMPIDateTime* (*clone)(const CMPIDateTime*, CMPIStatus*);
    CMPIUint64 (*getBinaryFormat)(const CMPIDateTime*, CMPIStatus*); // microseconds since 1970, or in the interval
    CMPIString* (*getStringFormat)(const CMPIDateTime*, CMPIStatus*);
    CMPIBoolean (*isInterval)(const CMPIDateTime*, CMPIStatus*);
} CMPIDateTimeFT;
struct _CMPIDateTime {
    void* hdl;
    const CMPIDateTimeFT* ft;
};

typedef struct _CMPIObjectPathFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIObjectPath*);
    CMPIObjectPath* (*clone)(const CMPIObjectPath*, CMPIStatus*);
    CMPIStatus (*setNameSpace)(CMPIObjectPath*, const char*);
    CMPIString* (*getNameSpace)(const CMPIObjectPath*, CMPIStatus*);
    CMPIStatus (*setHostname)(CMPIObjectPath*, const char*);
    CMPIString* (*getHostname)(const CMPIObjectPath*, CMPIStatus*);
    CMPIStatus (*setClassName)(CMPIObjectPath*, const char*);
    CMPIString* (*getClassName)(const CMPIObjectPath*, CMPIStatus*);
    CMPIStatus (*addKey)(CMPIObjectPath*, const char* name, const CMPIValue*, CMPIType);
    CMPIData (*getKey)(const CMPIObjectPath*, const char* name, CMPIStatus*);
    CMPIData (*getKeyAt)(const CMPIObjectPath*, CMPICount index, CMPIString** name, CMPIStatus*);
    CMPICount (*getKeyCount)(const CMPIObjectPath*, CMPIStatus*);
    CMPIStatus (*setNameSpaceFromObjectPath)(CMPIObjectPath*, const CMPIObjectPath*);
    CMPIStatus (*setHostAndNameSpaceFromObjectPath)(CMPIObjectPath*, const CMPIObjectPath*);
    CMPIData (*getClassQualifier)(const CMPIObjectPath*, const char*, CMPIStatus*);
    CMPIData (*getPropertyQualifier)(const CMPIObjectPath*, const char*, const char*, CMPIStatus*);
    CMPIData (*getMethodQualifier)(const CMPIObjectPath*, const char*, const char*, CMPIStatus*);
    CMPIData (*getParameterQualifier)(const CMPIObjectPath*, const char*, const char*, const char*, CMPIStatus*);
    CMPIString* (*toString)(const CMPIObjectPath*, CMPIStatus*); // The caller must release the result.
} CMPIObjectPathFT;
struct _CMPIObjectPath {
    void* hdl;
    const CMPIObjectPathFT* ft;
};

typedef struct _CMPIInstanceFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIInstance*);
    CMPIInstance* (*clone)(const CMPIInstance*, CMPIStatus*);
    CMPIData (*getProperty)(const CMPIInstance*, const char* name, CMPIStatus*);
    CMPIData (*getPropertyAt)(const CMPIInstance*, CMPICount index, CMPIString** name, CMPIStatus*);
    CMPICount (*getPropertyCount)(const CMPIInstance*, CMPIStatus*);
    CMPIStatus (*setProperty)(CMPIInstance*, const char* name, const CMPIValue*, CMPIType);
    CMPIObjectPath* (*getObjectPath)(const CMPIInstance*, CMPIStatus*); // The caller must release the result.
    CMPIStatus (*setPropertyFilter)(CMPIInstance*, const char** properties, const char** keys);
    CMPIStatus (*setObjectPath)(CMPIInstance*, const CMPIObjectPath*);
    CMPIStatus (*setPropertyWithOrigin)(CMPIInstance*, const char*, const CMPIValue*, CMPIType, const char*);
} CMPIInstanceFT;
struct _CMPIInstance {
    void* hdl;
    const CMPIInstanceFT* ft;
};

typedef struct _CMPIArgsFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIArgs*);
    CMPIArgs* (*clone)(const CMPIArgs*, CMPIStatus*);
    CMPIStatus (*addArg)(CMPIArgs*, const char* name, const CMPIValue*, CMPIType);
    CMPIData (*getArg)(const CMPIArgs*, const char* name, CMPIStatus*);
    CMPIData (*getArgAt)(const CMPIArgs*, CMPICount index, CMPIString** name, CMPIStatus*);
    CMPICount (*getArgCount)(const CMPIArgs*, CMPIStatus*);
} CMPIArgsFT;
struct _CMPIArgs {
    void* hdl;
    const CMPIArgsFT* ft;
};

typedef struct _CMPIEnumerationFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIEnumeration*);
    CMPIEnumeration* (*clone)(const CMPIEnumeration*, CMPIStatus*);
    CMPIData (*getNext)(CMPIEnumeration*, CMPIStatus*);
    CMPIBoolean (*hasNext)(const CMPIEnumeration*, CMPIStatus*);
    CMPIArray* (*toArray)(const CMPIEnumeration*, CMPIStatus*);
} CMPIEnumerationFT;
struct _CMPIEnumeration {
    void* hdl;
    const CMPIEnumerationFT* ft;
};

typedef struct _CMPIContextFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIContext*);
    CMPIContext* (*clone)(const CMPIContext*, CMPIStatus*);
    CMPIData (*getEntry)(const CMPIContext*, const char* name, CMPIStatus*);
    CMPIData (*getEntryAt)(const CMPIContext*, CMPICount index, CMPIString** name, CMPIStatus*);
    CMPICount (*getEntryCount)(const CMPIContext*, CMPIStatus*);
    CMPIStatus (*addEntry)(CMPIContext*, const char* name, const CMPIValue*, CMPIType);
} CMPIContextFT;
struct _CMPIContext {
    void* hdl;
    const CMPIContextFT* ft;
};

typedef struct _CMPIResultFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPIResult*);
    CMPIResult* (*clone)(const CMPIResult*, CMPIStatus*);
    CMPIStatus (*returnData)(const CMPIResult*, const CMPIValue*, CMPIType);
    CMPIStatus (*returnInstance)(const CMPIResult*, const CMPIInstance*);
    CMPIStatus (*returnObjectPath)(const CMPIResult*, const CMPIObjectPath*);
    CMPIStatus (*returnDone)(const CMPIResult*);
} CMPIResultFT;
struct _CMPIResult {
    void* hdl;
    const CMPIResultFT* ft;
};

typedef struct _CMPISelectExpFT {
    CMPIVersion ftVersion;
    CMPIStatus (*release)(CMPISelectExp*);
    CMPISelectExp* (*clone)(const CMPISelectExp*, CMPIStatus*);
    CMPIBoolean (*evaluate)(const CMPISelectExp*, const CMPIInstance*, CMPIStatus*);
    CMPIString* (*getString)(const CMPISelectExp*, CMPIStatus*);
} CMPISelectExpFT;
struct _CMPISelectExp {
    void* hdl;
    const CMPISelectExpFT* ft;
};

// The broker, through which providers send requests to the object manager and create objects.

typedef struct _CMPIBrokerFT {
    CMPIFlags brokerCapabilities;
    CMPIVersion brokerVersion;
    const char* brokerName;
    CMPIContext* (*prepareAttachThread)(const CMPIBroker*, const CMPIContext*);
    CMPIStatus (*attachThread)(const CMPIBroker*, const CMPIContext*);
    CMPIStatus (*detachThread)(const CMPIBroker*, const CMPIContext*);
    CMPIStatus (*deliverIndication)(const CMPIBroker*, const CMPIContext*, const char* nameSpace, const CMPIInstance*);
    CMPIEnumeration* (*enumerateInstanceNames)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                               CMPIStatus*);
    CMPIInstance* (*getInstance)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const char** properties,
                                 CMPIStatus*);
    CMPIObjectPath* (*createInstance)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const CMPIInstance*,
                                      CMPIStatus*);
    CMPIStatus (*modifyInstance)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const CMPIInstance*,
                                 const char** properties);
    CMPIStatus (*deleteInstance)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*);
    CMPIEnumeration* (*execQuery)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const char* query,
                                  const char* language, CMPIStatus*);
    CMPIEnumeration* (*enumerateInstances)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                           const char** properties, CMPIStatus*);
    CMPIEnumeration* (*associators)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                    const char* associationClass, const char* resultClass, const char* role,
                                    const char* resultRole, const char** properties, CMPIStatus*);
    CMPIEnumeration* (*associatorNames)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                        const char* associationClass, const char* resultClass, const char* role,
                                        const char* resultRole, CMPIStatus*);
    CMPIEnumeration* (*references)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                   const char* resultClass, const char* role, const char** properties, CMPIStatus*);
    CMPIEnumeration* (*referenceNames)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*,
                                       const char* resultClass, const char* role, CMPIStatus*);
    CMPIData (*invokeMethod)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const char* method,
                             const CMPIArgs* in, CMPIArgs* out, CMPIStatus*);
    CMPIStatus (*setProperty)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const char* name,
                              const CMPIValue*, CMPIType);
    CMPIData (*getProperty)(const CMPIBroker*, const CMPIContext*, const CMPIObjectPath*, const char* name,
                            CMPIStatus*);
} CMPIBrokerFT;

typedef struct _CMPIBrokerEncFT {
    CMPIVersion ftVersion;
    CMPIInstance* (*newInstance)(const CMPIBroker*, const CMPIObjectPath*, CMPIStatus*);
    CMPIObjectPath* (*newObjectPath)(const CMPIBroker*, const char* nameSpace, const char* className, CMPIStatus*);
    CMPIArgs* (*newArgs)(const CMPIBroker*, CMPIStatus*);
    CMPIString* (*newString)(const CMPIBroker*, const char*, CMPIStatus*);
    CMPIArray* (*newArray)(const CMPIBroker*, CMPICount size, CMPIType elementType, CMPIStatus*);
    CMPIDateTime* (*newDateTime)(const CMPIBroker*, CMPIStatus*);
    CMPIDateTime* (*newDateTimeFromBinary)(const CMPIBroker*, CMPIUint64 microseconds, CMPIBoolean interval,
                                           CMPIStatus*);
    CMPIDateTime* (*newDateTimeFromChars)(const CMPIBroker*, const char*, CMPIStatus*);
    CMPISelectExp* (*newSelectExp)(const CMPIBroker*, const char* query, const char* language, CMPIArray** projection,
                                   CMPIStatus*);
    CMPIBoolean (*classPathIsA)(const CMPIBroker*, const CMPIObjectPath*, const char* className, CMPIStatus*);
    CMPIString* (*toString)(const CMPIBroker*, const void* object, CMPIStatus*);
    CMPIBoolean (*isOfType)(const CMPIBroker*, const void* object, const char* type, CMPIStatus*);
    CMPIString* (*getType)(const CMPIBroker*, const void* object, CMPIStatus*);
} CMPIBrokerEncFT;

struct _CMPIBroker {
    void* hdl;
    const CMPIBrokerFT* bft;
    const CMPIBrokerEncFT* eft;
    const void* xft;
};

// The four interfaces of a provider, through which the object manager calls the provider.

typedef struct _CMPIInstanceMI CMPIInstanceMI;
typedef struct _CMPIAssociationMI CMPIAssociationMI;
typedef struct _CMPIMethodMI CMPIMethodMI;
typedef struct _CMPIIndicationMI CMPIIndicationMI;

typedef struct _CMPIInstanceMIFT {
    CMPIVersion ftVersion;
    CMPIVersion miVersion;
    const char* miName;
    CMPIStatus (*cleanup)(CMPIInstanceMI*, const CMPIContext*, CMPIBoolean terminating);
    CMPIStatus (*enumerateInstanceNames)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*);
    CMPIStatus (*enumerateInstances)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                                     const char** properties);
    CMPIStatus (*getInstance)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                              const char** properties);
    CMPIStatus (*createInstance)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                                 const CMPIInstance*);
    CMPIStatus (*modifyInstance)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                                 const CMPIInstance*, const char** properties);
    CMPIStatus (*deleteInstance)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*);
    CMPIStatus (*execQuery)(CMPIInstanceMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                            const char* query, const char* language);
} CMPIInstanceMIFT;
struct _CMPIInstanceMI {
    void* hdl;
    const CMPIInstanceMIFT* ft;
};

typedef struct _CMPIAssociationMIFT {
    CMPIVersion ftVersion;
    CMPIVersion miVersion;
    const char* miName;
    CMPIStatus (*cleanup)(CMPIAssociationMI*, const CMPIContext*, CMPIBoolean terminating);
    CMPIStatus (*associators)(CMPIAssociationMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                              const char* associationClass, const char* resultClass, const char* role,
                              const char* resultRole, const char** properties);
    CMPIStatus (*associatorNames)(CMPIAssociationMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                                  const char* associationClass, const char* resultClass, const char* role,
                                  const char* resultRole);
    CMPIStatus (*references)(CMPIAssociationMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                             const char* resultClass, const char* role, const char** properties);
    CMPIStatus (*referenceNames)(CMPIAssociationMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                                 const char* resultClass, const char* role);
} CMPIAssociationMIFT;
struct _CMPIAssociationMI {
    void* hdl;
    const CMPIAssociationMIFT* ft;
};

typedef struct _CMPIMethodMIFT {
    CMPIVersion ftVersion;
    CMPIVersion miVersion;
    const char* miName;
    CMPIStatus (*cleanup)(CMPIMethodMI*, const CMPIContext*, CMPIBoolean terminating);
    CMPIStatus (*invokeMethod)(CMPIMethodMI*, const CMPIContext*, const CMPIResult*, const CMPIObjectPath*,
                               const char* method, const CMPIArgs* in, CMPIArgs* out);
} CMPIMethodMIFT;
struct _CMPIMethodMI {
    void* hdl;
    const CMPIMethodMIFT* ft;
};

typedef struct _CMPIIndicationMIFT {
    CMPIVersion ftVersion;
    CMPIVersion miVersion;
    const char* miName;
    CMPIStatus (*cleanup)(CMPIIndicationMI*, const CMPIContext*, CMPIBoolean terminating);
    CMPIStatus (*authorizeFilter)(CMPIIndicationMI*, const CMPIContext*, const CMPISelectExp*, const char* className,
                                  const CMPIObjectPath*, const char* owner);
    CMPIStatus (*mustPoll)(CMPIIndicationMI*, const CMPIContext*, const CMPISelectExp*, const char* className,
                           const CMPIObjectPath*);
    CMPIStatus (*activateFilter)(CMPIIndicationMI*, const CMPIContext*, const CMPISelectExp*, const char* className,
                                 const CMPIObjectPath*, CMPIBoolean first);
    CMPIStatus (*deActivateFilter)(CMPIIndicationMI*, const CMPIContext*, const CMPISelectExp*, const char* className,
                                   const CMPIObjectPath*, CMPIBoolean last);
    CMPIStatus (*enableIndications)(CMPIIndicationMI*, const CMPIContext*);
    CMPIStatus (*disableIndications)(CMPIIndicationMI*, const CMPIContext*);
} CMPIIndicationMIFT;
struct _CMPIIndicationMI {
    void* hdl;
    const CMPIIndicationMIFT* ft;
};

#ifdef __cplusplus
}
#endif
