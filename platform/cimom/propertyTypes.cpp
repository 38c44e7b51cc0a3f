#include "propertyTypes.h"

#include <map>
#include <sstream>

namespace cimom {

namespace {

struct TypeOfProperties {
    int type;
    char const* properties; // names, separated by spaces
};

// The properties of the CIM schema that the providers and the simulated servers publish, except for alerts and jobs.
// Properties that have different types in different classes, such as "Speed", are left out.
constexpr TypeOfProperties standardTypes[] = {
    {CMPI_boolean,
     "ActiveCooling AutoSense CanAddToCollection CanBeFRUed ElementNameEditSupported FullDuplex HostingBoard "
     "HotSwappable IsBasedOnUnderlyingRedundancy IsEntity IsSpeedInMhz NoSinglePointOfFailure "
     "NoSinglePointOfFailureDefault PoweredOn Primordial SequentialAccess SupportsHotPlug VariableSpeed "
     "Volatile"},
    {CMPI_uint8, "DeltaReservation DeltaReservationGoal PrefixLength"},
    {CMPI_uint16,
     "Access AccessContext AddressOrigin AddressWidth Associativity BaseUnits BatteryStatus CacheType "
     "ChangeableType ChassisPackageType ConnectionType ConnectorGender ConnectorLayout ControllerType "
     "ControllerVersion CoreEnabledState CPUStatus DataRedundancy DataRedundancyDefault DataRedundancyGoal "
     "DataRedundancyMax DataRedundancyMin DataWidth DeltaReservationDefault DeviceAccess ElementType "
     "EnabledDefault EnabledState Family FormFactor HealthState InfoFormat IPv6AddressType "
     "IPv6SubnetPrefixLength IsCurrent Level LinkTechnology LoadBalanceAlgorithm MajorVersion MemoryType "
     "MinorVersion Number NumberOfEnabledCores NumberOfHardwareThreads NumberOfProcessorCores OrderOfAccess "
     "OSType OverwritePolicy PackageRedundancy PackageRedundancyDefault PackageRedundancyGoal "
     "PackageRedundancyMax PackageRedundancyMin PackageType PortType PrimaryStatus ProtocolIFType "
     "ProtocolSupported RackMountable RateUnits ReadPolicy RedundancyStatus RemovalConditions RequestedState "
     "ResetCapability RevisionNumber SensorType TotalWidth UpgradeCondition UsageRestriction WritePolicy"},
    {CMPI_uint32, "AlignmentErrors CurrentClockSpeed DeferredTransmissions ExcessiveCollisions ExternalBusClockSpeed "
                  "FCSErrors InterleavePosition InternalMACReceiveErrors InternalMACTransmitErrors LateCollisions "
                  "MaxClockSpeed MaxMemorySpeed MaxNumberSupported MaxUnitsControlled MinNumberNeeded "
                  "MultipleCollisionFrames PositionInRow SingleCollisionFrames TotalOutputPower"},
    {CMPI_uint64,
     "ActiveMaximumTransmissionUnit BlockSize BytesReceived BytesTransmitted ConsumableBlocks CRCErrors "
     "CurrentNumberOfRecords DesiredSpeed DumpedFrames EndingAddress ErrorFrames InvalidTransmissionWords "
     "LinkFailures LIPCount LossOfSignalCounter LossOfSyncCounter MaxNumberOfRecords MaxSpeed NOSCount "
     "NumberOfBlocks PacketsReceived PacketsTransmitted PrimitiveSeqProtocolErrCount RemainingManagedSpace "
     "SpaceConsumed StartingAddress SupportedMaximumTransmissionUnit TotalManagedSpace TotalPowerOnHours"},
    {CMPI_sint32, "UnitModifier"},
    {CMPI_string,
     "AccessInfo BankLabel Caption ChassisTypeDescription ConnectorDescription CreationClassName "
     "CSCreationClassName CSName CurrentState Description DeviceID ElementName IdentifyingNumber InstanceID "
     "IPv4Address IPv6Address LogName MACAddress Manufacturer Model Name OtherConnectionType "
     "OtherControllerType OtherPackageType OtherPortType OtherTypeDescription PartNumber PermanentAddress "
     "PhysicalPosition PlatformGUID PoolID PrimaryOwnerContact PrimaryOwnerName RecordID SKU Stepping "
     "SubnetMask SystemCreationClassName SystemName Tag UniqueID UserTracking Vendor VersionString"},
    {CMPI_dateTime,
     "CreationTimestamp InstallDate LastBootUpTime LocalDateTime ReleaseDate SampleInterval StatisticTime "
     "TimeOfLastStateChange"},
    {CMPI_ARRAY | CMPI_uint16,
     "Characteristics Classifications Dedicated ElementSoftwareStatus EnabledCapabilities ExtentStatus "
     "OperationalStatus SupportedAsynchronousActions SupportedExtendedResourceTypes SupportedInstallOptions "
     "SupportedSynchronousActions SupportedURISchemes TargetOSTypes TypeOfSet"},
    {CMPI_ARRAY | CMPI_string,
     "CapabilityDescriptions ClassificationDescriptions IdentifyingDescriptions IdentityInfoType "
     "IdentityInfoValue NetworkAddresses OtherDedicatedDescriptions OtherTypeOfSet PossibleStates Roles "
     "StatusDescriptions TargetTypes VendorCompatibilityStrings"},
};

std::map<std::string, CMPIType> makeTypeMap()
{
    std::map<std::string, CMPIType> types;
    for (auto const& [type, properties] : standardTypes) {
        std::istringstream names(properties);
        for (std::string name; names >> name;)
            types[name] = static_cast<CMPIType>(type);
    }
    return types;
}

} // namespace

void requireStandardType(std::string const& property, CMPIType type)
{
    static auto const types = makeTypeMap();
    auto const found = types.find(property);
    if (found != types.end() && type != found->second && type != CMPI_null)
        throw CimError(CMPI_RC_ERR_INVALID_DATA_TYPE, "the CIM schema defines another type for " + property);
}

} // namespace cimom
