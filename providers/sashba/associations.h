// The CIM associations between the instances of this provider, and with the computer system.
#pragma once

#include "Association.h"
#include "ZMV_SASArrayController.h"
#include "ZMV_SASArraySystem.h"
#include "ZMV_SASArraySystemLocation.h"
#include "ZMV_SASDAPort.h"
#include "ZMV_SASDiskDrive.h"
#include "ZMV_SASDiskDriveFirmware.h"
#include "ZMV_SASDiskDriveLocation.h"
#include "ZMV_SASDiskPhysicalPackage.h"
#include "ZMV_SASDriveCage.h"
#include "ZMV_SASEnclosureFirmware.h"
#include "ZMV_SASFirmware.h"
#include "ZMV_SASPhysicalPackage.h"
#include "ZMV_SASPortController.h"
#include "ZMV_SASPrimordialPool.h"
#include "ZMV_SASPrimordialPoolNoRaid.h"
#include "ZMV_SASProduct.h"
#include "ZMV_SASSCSIProtocolController.h"
#include "ZMV_SASSCSIProtocolEndpoint.h"
#include "ZMV_SASStorageCapabilities.h"
#include "ZMV_SASStorageEnclosure.h"
#include "ZMV_SASStorageEnclosureLocation.h"
#include "ZMV_SASStorageEnclosureProcessor.h"
#include "ZMV_SASStorageExtent.h"
#include "ZMV_SASStoragePool.h"
#include "ZMV_SASStorageRedundancySet.h"
#include "ZMV_SASStorageSetting.h"
#include "ZMV_SASStorageSpecificCollection.h"
#include "ZMV_SASStorageVolume.h"
#include "ZMV_SASTallowDriveCarrierAppFirmware.h"
#include "ZMV_SASTallowDriveCarrierBootldrFirmware.h"

namespace ZMV {

// The property "SpaceConsumed" is in MiB for a pool, but in bytes for a volume.
inline void addSpaceConsumed(CmpiCpp::CmpiInstance& instance, ZMV_SASStoragePool const& pool)
{
    // The total is a constant that the pool computes in its constructor. The association therefore
    // keeps the same value while the pool instance exists, even if volumes are created or deleted
    // in the meantime. It is the total of the pool, not the share that volumes take from it. The
    // number is passed on without conversion: a pool of 1 TiB gives 1048576.
    instance.addProperty("SpaceConsumed", pool.getTotalManagedSpace());
}

// Both overloads are used under the same name as a template argument of AssociationWithProperties.
// The type that an alias lists before the function picks the overload: "ZMV_SASStorageVolume
// const&" leads here, "ZMV_SASStoragePool const&" to the overload above. The parameter type must
// match the listed type exactly, so change both together. The functions must stay inline, because
// they are defined in a header: if several source files include it, the linker would otherwise
// find the same definition more than once.
inline void addSpaceConsumed(CmpiCpp::CmpiInstance& instance, ZMV_SASStorageVolume const& volume)
{
    // The number is passed on as getSpaceConsumed() returns it. A volume of 10 GiB gives
    // 10737418240 here, whereas the same space in the unit of the pool is 10240. Code that
    // subtracts the volumes from the total of their pool must first divide this value by 1048576.
    // A change of the unit on one side only would alter the meaning of the property for clients
    // without any error.
    instance.addProperty("SpaceConsumed", volume.getSpaceConsumed());
}

// The properties belong to ZMV_SASSCSIProtocolControllerStorageVolume and not to the volume
// itself, because in CIM a device number and an access mode describe how one controller exposes
// one device. The function receives only the volume, however, so neither value can depend on the
// controller at the other end. If that is ever needed, the argument type in the alias has to
// change, too.
inline void addDeviceNumberAndAccess(CmpiCpp::CmpiInstance& instance, ZMV_SASStorageVolume const& volume)
{
    // The CIM schema defines this property as a string, so the index is written as decimal text
    // without padding: 0 gives "0", and 12 gives "12". Sorted as text, "10" comes before "2", so
    // convert the text to a number before ordering volumes by it. The provider's map of volumes
    // has the key logDrvNumber; make sure that it is the same number as the index before using
    // this text to look up a volume.
    instance.addProperty("DeviceNumber", std::to_string(volume.getLogDrvIndex()));
    // The braces fix the type at 16 bits, which is the width of the property in the CIM schema. A
    // bare 2 would be an int, and addProperty() would be called with a different type. The value
    // is a constant, so it says nothing about the present state of the volume.
    instance.addProperty("DeviceAccess", uint16_t{2}); // 2: read and write
}

// The setting has no name because nothing is read from it. The parameter is still required: the
// alias ZMV_SASStorageVolumeStorageSetting lists "ZMV_SASStorageSetting const&" as the argument
// type, and a function without this parameter wouldn't fit. As in the other aliases with extra
// properties, the listed type is that of the second role, here "SettingData". Values that depend
// on the volume would need a different argument type in the alias.
inline void addIsCurrentAndIsDefault(CmpiCpp::CmpiInstance& instance, ZMV_SASStorageSetting const&)
{
    // In the CIM schema, both properties are numbers with listed meanings and not booleans: 0
    // stands for unknown and 2 for no, so writing false or 0 wouldn't say "no". The values are the
    // same for each setting that is linked to a volume. If a volume ever gets a second setting,
    // both would be reported as current and as default, so this function would then have to tell
    // them apart by its unnamed argument.
    addSameValue(instance, {"IsCurrent", "IsDefault"}, uint16_t{1}); // 1: yes
}

// clang-format off
using ZMV_SASStorageGroupHostedCollection = AssociationOf<"ZMV_SASStorageGroupHostedCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_SASStorageSpecificCollection>>;
using ZMV_SASStorageSpecificCollectionArraySystem = AssociationOf<"ZMV_SASStorageSpecificCollectionArraySystem",
    Role<"Member", ZMV_SASArraySystem>, Role<"Collection", ZMV_SASStorageSpecificCollection>>;

// Associations of an adapter.
using ZMV_SASComputerSystemArraySystem = AssociationOf<"ZMV_SASComputerSystemArraySystem",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_SASArraySystem>>;
using ZMV_SASArraySystemSCSIProtocolController = AssociationOf<"ZMV_SASArraySystemSCSIProtocolController",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASSCSIProtocolController>>;
using ZMV_SASArraySystemPortController = AssociationOf<"ZMV_SASArraySystemPortController",
    Role<"SameElement", ZMV_SASArraySystem>, Role<"SystemElement", ZMV_SASPortController>>;
using ZMV_SASArraySystemDAPort = AssociationOf<"ZMV_SASArraySystemDAPort",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASDAPort>>;
using ZMV_SASArraySystemPrimordialPool = AssociationOf<"ZMV_SASArraySystemPrimordialPool",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASPrimordialPool>>;
using ZMV_SASArraySystemPrimordialPoolNoRaid = AssociationOf<"ZMV_SASArraySystemPrimordialPoolNoRaid",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASPrimordialPoolNoRaid>>;
using ZMV_SASArraySystemStoragePool = AssociationOf<"ZMV_SASArraySystemStoragePool",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASStoragePool>>;
using ZMV_SASPrimordialPoolStoragePool = AssociationWithProperties<AssociationOf<"ZMV_SASPrimordialPoolStoragePool",
    Role<"Antecedent", ZMV_SASPrimordialPool>, Role<"Dependent", ZMV_SASStoragePool>>,
    ZMV_SASStoragePool const&, addSpaceConsumed>;
using ZMV_SASArraySystemArrayController = AssociationOf<"ZMV_SASArraySystemArrayController",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASArrayController>>;
using ZMV_SASProductPhysicalPackage = AssociationOf<"ZMV_SASProductPhysicalPackage",
    Role<"GroupComponent", ZMV_SASProduct>, Role<"PartComponent", ZMV_SASPhysicalPackage>>;
using ZMV_SASArraySystemFirmware = AssociationOf<"ZMV_SASArraySystemFirmware",
    Role<"InstalledSoftware", ZMV_SASFirmware>, Role<"System", ZMV_SASArraySystem>>;
using ZMV_SASFirmwareArraySystem = FirmwareIdentityOf<"ZMV_SASFirmwareArraySystem",
    Role<"Antecedent", ZMV_SASFirmware>, Role<"Dependent", ZMV_SASArraySystem>, 2, 6>;
using ZMV_SASDAPortSCSIProtocolEndpoint = AssociationOf<"ZMV_SASDAPortSCSIProtocolEndpoint",
    Role<"Antecedent", ZMV_SASDAPort>, Role<"Dependent", ZMV_SASSCSIProtocolEndpoint>>;
using ZMV_SASPhysicalPackageArraySystem = AssociationOf<"ZMV_SASPhysicalPackageArraySystem",
    Role<"Antecedent", ZMV_SASPhysicalPackage>, Role<"Dependent", ZMV_SASArraySystem>>;
using ZMV_SASPhysicalPackageArraySystemLocation = AssociationOf<"ZMV_SASPhysicalPackageArraySystemLocation",
    Role<"PhysicalLocation", ZMV_SASArraySystemLocation>, Role<"Element", ZMV_SASPhysicalPackage>>;
using ZMV_SASSCSIProtocolEndpointSCSIProtocolController = AssociationOf<"ZMV_SASSCSIProtocolEndpointSCSIProtocolController",
    Role<"AvailableSAP", ZMV_SASSCSIProtocolEndpoint>, Role<"ManagedElement", ZMV_SASSCSIProtocolController>>;
using ZMV_SASPrimordialPoolStorageCapabilities = AssociationOf<"ZMV_SASPrimordialPoolStorageCapabilities",
    Role<"Capabilities", ZMV_SASStorageCapabilities>, Role<"ManagedElement", ZMV_SASPrimordialPool>>;
using ZMV_SASPrimordialPoolNoRaidStorageCapabilities = AssociationOf<"ZMV_SASPrimordialPoolNoRaidStorageCapabilities",
    Role<"Capabilities", ZMV_SASStorageCapabilities>, Role<"ManagedElement", ZMV_SASPrimordialPoolNoRaid>>;
using ZMV_SASStoragePoolStorageCapabilities = AssociationOf<"ZMV_SASStoragePoolStorageCapabilities",
    Role<"Capabilities", ZMV_SASStorageCapabilities>, Role<"ManagedElement", ZMV_SASStoragePool>>;

// Associations of a volume.
using ZMV_SASArraySystemStorageVolume = AssociationOf<"ZMV_SASArraySystemStorageVolume",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASStorageVolume>>;
using ZMV_SASStoragePoolStorageVolume = AssociationWithProperties<AssociationOf<"ZMV_SASStoragePoolStorageVolume",
    Role<"Antecedent", ZMV_SASStoragePool>, Role<"Dependent", ZMV_SASStorageVolume>>,
    ZMV_SASStorageVolume const&, addSpaceConsumed>;
using ZMV_SASSCSIProtocolControllerStorageVolume = AssociationWithProperties<AssociationOf<"ZMV_SASSCSIProtocolControllerStorageVolume",
    Role<"Antecedent", ZMV_SASSCSIProtocolController>, Role<"Dependent", ZMV_SASStorageVolume>>,
    ZMV_SASStorageVolume const&, addDeviceNumberAndAccess>;
using ZMV_SASStorageVolumeStorageSetting = AssociationWithProperties<AssociationOf<"ZMV_SASStorageVolumeStorageSetting",
    Role<"ManagedElement", ZMV_SASStorageVolume>, Role<"SettingData", ZMV_SASStorageSetting>>,
    ZMV_SASStorageSetting const&, addIsCurrentAndIsDefault>;

// Associations of an enclosure.
using ZMV_SASArraySystemStorageEnclosureProcessor = AssociationOf<"ZMV_SASArraySystemStorageEnclosureProcessor",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASStorageEnclosureProcessor>>;
using ZMV_SASStorageEnclosureDriveCage = AssociationOf<"ZMV_SASStorageEnclosureDriveCage",
    Role<"GroupComponent", ZMV_SASStorageEnclosure>, Role<"PartComponent", ZMV_SASDriveCage>>;
using ZMV_SASStorageEnclosureEnclosureLocation = AssociationOf<"ZMV_SASStorageEnclosureEnclosureLocation",
    Role<"PhysicalLocation", ZMV_SASStorageEnclosureLocation>, Role<"Element", ZMV_SASStorageEnclosure>>;
using ZMV_SASStorageEnclosureProcessorEnclosureFirmware = FirmwareIdentityOf<"ZMV_SASStorageEnclosureProcessorEnclosureFirmware",
    Role<"Antecedent", ZMV_SASEnclosureFirmware>, Role<"Dependent", ZMV_SASStorageEnclosureProcessor>, 2, 6>;
using ZMV_SASStorageEnclosureStorageEnclosureProcessor = AssociationOf<"ZMV_SASStorageEnclosureStorageEnclosureProcessor",
    Role<"Antecedent", ZMV_SASStorageEnclosure>, Role<"Dependent", ZMV_SASStorageEnclosureProcessor>>;

// Associations of a drive.
using ZMV_SASArraySystemDiskDrive = AssociationOf<"ZMV_SASArraySystemDiskDrive",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASDiskDrive>>;
using ZMV_SASArraySystemStorageExtent = AssociationOf<"ZMV_SASArraySystemStorageExtent",
    Role<"GroupComponent", ZMV_SASArraySystem>, Role<"PartComponent", ZMV_SASStorageExtent>>;
using ZMV_SASDiskDriveDiskDriveFirmware = FirmwareIdentityOf<"ZMV_SASDiskDriveDiskDriveFirmware",
    Role<"Antecedent", ZMV_SASDiskDriveFirmware>, Role<"Dependent", ZMV_SASDiskDrive>, 2, 6>;
using ZMV_SASDiskPhysicalPackageDiskDrive = AssociationOf<"ZMV_SASDiskPhysicalPackageDiskDrive",
    Role<"Antecedent", ZMV_SASDiskPhysicalPackage>, Role<"Dependent", ZMV_SASDiskDrive>>;
using ZMV_SASDiskPhysicalPackageDiskDriveLocation = AssociationOf<"ZMV_SASDiskPhysicalPackageDiskDriveLocation",
    Role<"PhysicalLocation", ZMV_SASDiskDriveLocation>, Role<"Element", ZMV_SASDiskPhysicalPackage>>;
using ZMV_SASDriveCageDiskPhysicalPackage = AssociationOf<"ZMV_SASDriveCageDiskPhysicalPackage",
    Role<"GroupComponent", ZMV_SASDriveCage>, Role<"PartComponent", ZMV_SASDiskPhysicalPackage>>;
using ZMV_SASPrimordialPoolNoRaidStorageExtent = AssociationOf<"ZMV_SASPrimordialPoolNoRaidStorageExtent",
    Role<"GroupComponent", ZMV_SASPrimordialPoolNoRaid>, Role<"PartComponent", ZMV_SASStorageExtent>>;
using ZMV_SASStoragePoolStorageExtent = AssociationOf<"ZMV_SASStoragePoolStorageExtent",
    Role<"GroupComponent", ZMV_SASStoragePool>, Role<"PartComponent", ZMV_SASStorageExtent>>;
using ZMV_SASPrimordialPoolStorageExtent = AssociationOf<"ZMV_SASPrimordialPoolStorageExtent",
    Role<"GroupComponent", ZMV_SASPrimordialPool>, Role<"PartComponent", ZMV_SASStorageExtent>>;
using ZMV_SASStorageExtentStorageVolume = AssociationOf<"ZMV_SASStorageExtentStorageVolume",
    Role<"Antecedent", ZMV_SASStorageExtent>, Role<"Dependent", ZMV_SASStorageVolume>>;
using ZMV_SASStorageRedundancySetStorageExtent = AssociationOf<"ZMV_SASStorageRedundancySetStorageExtent",
    Role<"Collection", ZMV_SASStorageRedundancySet>, Role<"Member", ZMV_SASStorageExtent>>;
using ZMV_SASSpareExtentStorageRedundancySet = AssociationOf<"ZMV_SASSpareExtentStorageRedundancySet",
    Role<"Antecedent", ZMV_SASStorageExtent>, Role<"Dependent", ZMV_SASStorageRedundancySet>>;
using ZMV_SASTallowDrvCarrierAppElementFirmwareIdentity = UpgradableFirmwareIdentityOf<"ZMV_SASTallowDrvCarrierAppElementFirmwareIdentity",
    Role<"Dependent", ZMV_SASDiskDrive>, Role<"Antecedent", ZMV_SASTallowDriveCarrierAppFirmware>, 2, 6>;
using ZMV_SASTallowDrvCarrierAppInstalledFirmwareIdentity = AssociationOf<"ZMV_SASTallowDrvCarrierAppInstalledFirmwareIdentity",
    Role<"System", ZMV_SASArraySystem>, Role<"InstalledSoftware", ZMV_SASTallowDriveCarrierAppFirmware>>;
using ZMV_SASTallowDrvCarrierBootldrElementFirmwareIdentity = UpgradableFirmwareIdentityOf<"ZMV_SASTallowDrvCarrierBootldrElementFirmwareIdentity",
    Role<"Dependent", ZMV_SASDiskDrive>, Role<"Antecedent", ZMV_SASTallowDriveCarrierBootldrFirmware>, 2, 6>;
using ZMV_SASTallowDrvCarrierBootldrInstalledFirmwareIdentity = AssociationOf<"ZMV_SASTallowDrvCarrierBootldrInstalledFirmwareIdentity",
    Role<"System", ZMV_SASArraySystem>, Role<"InstalledSoftware", ZMV_SASTallowDriveCarrierBootldrFirmware>>;
// clang-format on

} // namespace ZMV
