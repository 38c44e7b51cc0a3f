// Checks at compile time that the structures in cmpi.h have the layout that the CMPI standard defines: "Common
// Manageability Programming Interface (CMPI)", Issue 2.0, of The Open Group. With another layout, the plug-ins would
// crash in object managers, which are built with the headers of the standard.
//
// The sizes and offsets in this file apply to 64-bit systems. The functions are listed in the order of the standard. If
// a check fails, correct cmpi.h instead of this file.
#include <cmpi.h>

#include <cstddef>
#include <initializer_list>

namespace {

// Returns whether the function pointers of a table follow each other without gaps. The first one is at offset 8, after
// the version numbers.
constexpr bool areConsecutive(std::initializer_list<size_t> offsets)
{
    size_t expected = 8;
    for (auto const offset : offsets) {
        if (offset != expected)
            return false;
        expected += 8;
    }
    return true;
}

template <class Object>
constexpr bool hasFunctionTable = sizeof(Object) == 16 && offsetof(Object, hdl) == 0 && offsetof(Object, ft) == 8;

} // namespace

static_assert(sizeof(CMPIStatus) == 16);
static_assert(sizeof(CMPIValue) == 16);
static_assert(sizeof(CMPIData) == 24);
static_assert(offsetof(CMPIStatus, msg) == 8);
static_assert(offsetof(CMPIValuePtr, length) == 8);
static_assert(offsetof(CMPIData, state) == 2 && offsetof(CMPIData, value) == 8);
static_assert(offsetof(CMPIBroker, bft) == 8 && offsetof(CMPIBroker, eft) == 16 && offsetof(CMPIBroker, xft) == 24);

static_assert(hasFunctionTable<CMPIString>);
static_assert(hasFunctionTable<CMPIArray>);
static_assert(hasFunctionTable<CMPIDateTime>);
static_assert(hasFunctionTable<CMPIObjectPath>);
static_assert(hasFunctionTable<CMPIInstance>);
static_assert(hasFunctionTable<CMPIArgs>);
static_assert(hasFunctionTable<CMPIEnumeration>);
static_assert(hasFunctionTable<CMPIContext>);
static_assert(hasFunctionTable<CMPIResult>);
static_assert(hasFunctionTable<CMPISelectExp>);
static_assert(hasFunctionTable<CMPIInstanceMI>);
static_assert(hasFunctionTable<CMPIAssociationMI>);
static_assert(hasFunctionTable<CMPIMethodMI>);
static_assert(hasFunctionTable<CMPIIndicationMI>);

static_assert(areConsecutive({offsetof(CMPIStringFT, release), offsetof(CMPIStringFT, clone),
                              offsetof(CMPIStringFT, getCharPtr)}));
static_assert(areConsecutive({offsetof(CMPIArrayFT, release), offsetof(CMPIArrayFT, clone),
                              offsetof(CMPIArrayFT, getSize), offsetof(CMPIArrayFT, getSimpleType),
                              offsetof(CMPIArrayFT, getElementAt), offsetof(CMPIArrayFT, setElementAt)}));
static_assert(areConsecutive({offsetof(CMPIDateTimeFT, release), offsetof(CMPIDateTimeFT, clone),
                              offsetof(CMPIDateTimeFT, getBinaryFormat), offsetof(CMPIDateTimeFT, getStringFormat),
                              offsetof(CMPIDateTimeFT, isInterval)}));
static_assert(areConsecutive(
    {offsetof(CMPIObjectPathFT, release), offsetof(CMPIObjectPathFT, clone), offsetof(CMPIObjectPathFT, setNameSpace),
     offsetof(CMPIObjectPathFT, getNameSpace), offsetof(CMPIObjectPathFT, setHostname),
     offsetof(CMPIObjectPathFT, getHostname), offsetof(CMPIObjectPathFT, setClassName),
     offsetof(CMPIObjectPathFT, getClassName), offsetof(CMPIObjectPathFT, addKey), offsetof(CMPIObjectPathFT, getKey),
     offsetof(CMPIObjectPathFT, getKeyAt), offsetof(CMPIObjectPathFT, getKeyCount),
     offsetof(CMPIObjectPathFT, setNameSpaceFromObjectPath),
     offsetof(CMPIObjectPathFT, setHostAndNameSpaceFromObjectPath), offsetof(CMPIObjectPathFT, getClassQualifier),
     offsetof(CMPIObjectPathFT, getPropertyQualifier), offsetof(CMPIObjectPathFT, getMethodQualifier),
     offsetof(CMPIObjectPathFT, getParameterQualifier), offsetof(CMPIObjectPathFT, toString)}));
static_assert(areConsecutive({offsetof(CMPIInstanceFT, release), offsetof(CMPIInstanceFT, clone),
                              offsetof(CMPIInstanceFT, getProperty), offsetof(CMPIInstanceFT, getPropertyAt),
                              offsetof(CMPIInstanceFT, getPropertyCount), offsetof(CMPIInstanceFT, setProperty),
                              offsetof(CMPIInstanceFT, getObjectPath), offsetof(CMPIInstanceFT, setPropertyFilter),
                              offsetof(CMPIInstanceFT, setObjectPath),
                              offsetof(CMPIInstanceFT, setPropertyWithOrigin)}));
static_assert(areConsecutive({offsetof(CMPIArgsFT, release), offsetof(CMPIArgsFT, clone), offsetof(CMPIArgsFT, addArg),
                              offsetof(CMPIArgsFT, getArg), offsetof(CMPIArgsFT, getArgAt),
                              offsetof(CMPIArgsFT, getArgCount)}));
static_assert(areConsecutive({offsetof(CMPIEnumerationFT, release), offsetof(CMPIEnumerationFT, clone),
                              offsetof(CMPIEnumerationFT, getNext), offsetof(CMPIEnumerationFT, hasNext),
                              offsetof(CMPIEnumerationFT, toArray)}));
static_assert(areConsecutive({offsetof(CMPIContextFT, release), offsetof(CMPIContextFT, clone),
                              offsetof(CMPIContextFT, getEntry), offsetof(CMPIContextFT, getEntryAt),
                              offsetof(CMPIContextFT, getEntryCount), offsetof(CMPIContextFT, addEntry)}));
static_assert(areConsecutive({offsetof(CMPIResultFT, release), offsetof(CMPIResultFT, clone),
                              offsetof(CMPIResultFT, returnData), offsetof(CMPIResultFT, returnInstance),
                              offsetof(CMPIResultFT, returnObjectPath), offsetof(CMPIResultFT, returnDone)}));
static_assert(areConsecutive({offsetof(CMPISelectExpFT, release), offsetof(CMPISelectExpFT, clone),
                              offsetof(CMPISelectExpFT, evaluate), offsetof(CMPISelectExpFT, getString)}));
static_assert(areConsecutive({offsetof(CMPIBrokerFT, brokerName), offsetof(CMPIBrokerFT, prepareAttachThread),
                              offsetof(CMPIBrokerFT, attachThread), offsetof(CMPIBrokerFT, detachThread),
                              offsetof(CMPIBrokerFT, deliverIndication), offsetof(CMPIBrokerFT, enumerateInstanceNames),
                              offsetof(CMPIBrokerFT, getInstance), offsetof(CMPIBrokerFT, createInstance),
                              offsetof(CMPIBrokerFT, modifyInstance), offsetof(CMPIBrokerFT, deleteInstance),
                              offsetof(CMPIBrokerFT, execQuery), offsetof(CMPIBrokerFT, enumerateInstances),
                              offsetof(CMPIBrokerFT, associators), offsetof(CMPIBrokerFT, associatorNames),
                              offsetof(CMPIBrokerFT, references), offsetof(CMPIBrokerFT, referenceNames),
                              offsetof(CMPIBrokerFT, invokeMethod), offsetof(CMPIBrokerFT, setProperty),
                              offsetof(CMPIBrokerFT, getProperty)}));
static_assert(areConsecutive({offsetof(CMPIBrokerEncFT, newInstance), offsetof(CMPIBrokerEncFT, newObjectPath),
                              offsetof(CMPIBrokerEncFT, newArgs), offsetof(CMPIBrokerEncFT, newString),
                              offsetof(CMPIBrokerEncFT, newArray), offsetof(CMPIBrokerEncFT, newDateTime),
                              offsetof(CMPIBrokerEncFT, newDateTimeFromBinary),
                              offsetof(CMPIBrokerEncFT, newDateTimeFromChars), offsetof(CMPIBrokerEncFT, newSelectExp),
                              offsetof(CMPIBrokerEncFT, classPathIsA), offsetof(CMPIBrokerEncFT, toString),
                              offsetof(CMPIBrokerEncFT, isOfType), offsetof(CMPIBrokerEncFT, getType)}));
static_assert(areConsecutive({offsetof(CMPIInstanceMIFT, miName), offsetof(CMPIInstanceMIFT, cleanup),
                              offsetof(CMPIInstanceMIFT, enumerateInstanceNames),
                              offsetof(CMPIInstanceMIFT, enumerateInstances), offsetof(CMPIInstanceMIFT, getInstance),
                              offsetof(CMPIInstanceMIFT, createInstance), offsetof(CMPIInstanceMIFT, modifyInstance),
                              offsetof(CMPIInstanceMIFT, deleteInstance), offsetof(CMPIInstanceMIFT, execQuery)}));
static_assert(areConsecutive({offsetof(CMPIAssociationMIFT, miName), offsetof(CMPIAssociationMIFT, cleanup),
                              offsetof(CMPIAssociationMIFT, associators),
                              offsetof(CMPIAssociationMIFT, associatorNames), offsetof(CMPIAssociationMIFT, references),
                              offsetof(CMPIAssociationMIFT, referenceNames)}));
static_assert(areConsecutive({offsetof(CMPIMethodMIFT, miName), offsetof(CMPIMethodMIFT, cleanup),
                              offsetof(CMPIMethodMIFT, invokeMethod)}));
static_assert(areConsecutive({offsetof(CMPIIndicationMIFT, miName), offsetof(CMPIIndicationMIFT, cleanup),
                              offsetof(CMPIIndicationMIFT, authorizeFilter), offsetof(CMPIIndicationMIFT, mustPoll),
                              offsetof(CMPIIndicationMIFT, activateFilter),
                              offsetof(CMPIIndicationMIFT, deActivateFilter),
                              offsetof(CMPIIndicationMIFT, enableIndications),
                              offsetof(CMPIIndicationMIFT, disableIndications)}));
