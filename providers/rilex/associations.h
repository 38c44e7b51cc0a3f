// The associations between the CIM instances of the RAID controllers. A source file that publishes an association must
// include the headers of both ends.
#pragma once

#include "Association.h"
#include "Controller.h"

namespace ZMV {

// Forward declarations are enough here because the aliases below only name these classes as
// template arguments. This one is part of the array system, and depends on its license and on its
// own physical package.
class ZMV_VZArrayController;
// Linked to the physical package of the array controller, not to the array controller itself, so a
// client reaches it in two steps.
class ZMV_VZArrayControllerLocation;
// Joins the array controller to its location, and is at the same time a part of
// ZMV_VZPhysicalPackage.
class ZMV_VZArrayControllerPhysicalPackage;
// The hub of the model: ports, endpoints, pools, drives, extents, volumes and enclosure processors
// are all tied to it directly. Its role name varies with the association, for example
// GroupComponent for parts, Antecedent for protocol endpoints and System for installed software.
class ZMV_VZArraySystem;
// The location of ZMV_VZPhysicalPackage. The array system reaches it only through that package.
class ZMV_VZArraySystemLocation;
// Starts the path to the volumes: from this port to ZMV_VZSCSIProtocolEndpoint, then to
// ZMV_VZSCSIProtocolController, and from there to ZMV_VZStorageVolume.
class ZMV_VZDAPort;
// Dependent on its package and its firmware, but Antecedent of its storage extent. Swapping the
// two roles would turn the direction of the dependency around for clients.
class ZMV_VZDiskDrive;
// Tied to the drive alone. Unlike the two drive carrier firmware classes, it has no
// InstalledSoftware association with the array system.
class ZMV_VZDiskDriveFirmware;
// Its Element is the physical package of the drive, so the drive finds its location through
// ZMV_VZDiskPhysicalPackage.
class ZMV_VZDiskDriveLocation;
// Connects the logical and the physical view of a drive: it is the Antecedent of the drive, has
// the location, and is a part of the drive cage.
class ZMV_VZDiskPhysicalPackage;
// The middle level of the containment chain: a part of the storage enclosure, and the group that
// holds the disk packages.
class ZMV_VZDriveCage;
// Linked to the cage directly, because a cage has no separate package class in between.
class ZMV_VZDriveCageLocation;
// Belongs to the enclosure processor and not to the enclosure, so the path from an enclosure goes
// through ZMV_VZStorageEnclosureProcessor.
class ZMV_VZEnclosureFirmware;
// Has two associations with the array system: ZMV_VZArraySystemFirmware lists it as installed
// software, and ZMV_VZFirmwareArraySystem describes it as upgradable firmware. Both have to be
// published for a client to see both facts.
class ZMV_VZFirmware;
// Part of the array system and Dependent on the port controller, so it can be reached from either
// one.
class ZMV_VZISASPort;
// Dependent in both of its associations, once on the array system and once on the port that it
// belongs to.
class ZMV_VZISASSCSIProtocolEndpoint;
// The Antecedent of the array controller, not of the array system.
class ZMV_VZLicense;
// Has no link except to the drive whose statistics it holds, where its role is Stats.
class ZMV_VZMediaAccessStatData;
// Shared by the array system and the port controller, which are both Dependent on it. It also
// groups the array controller's package and the storage enclosures, and is itself a part of
// ZMV_VZProduct.
class ZMV_VZPhysicalPackage;
// Its role changes between two similar associations: it is the SameElement of the PCI device, but
// the SystemElement of the array system. Check the role names before copying either alias.
class ZMV_VZPortController;
// The pool from which ZMV_VZStoragePool is taken. The association between the two also has
// SpaceConsumed, computed from the blocks in use on the drives.
class ZMV_VZPrimordialPool;
// The top of the physical containment chain, with ZMV_VZPhysicalPackage as its part.
class ZMV_VZProduct;
// Presents the volumes: its association with a volume also carries the access mode and the device
// number of that volume.
class ZMV_VZSCSIProtocolController;
// Dependent on the array system and on ZMV_VZDAPort, and the AvailableSAP of the protocol
// controller.
class ZMV_VZSCSIProtocolEndpoint;
// One class serves both kinds of pools, through two associations that differ only in the
// ManagedElement end.
class ZMV_VZStorageCapabilities;
// Both a part of the physical package and a group that contains drive cages. Its processor is
// linked as a Dependent, not as a part.
class ZMV_VZStorageEnclosure;
// Linked to the enclosure without a package in between, like the location of a drive cage.
class ZMV_VZStorageEnclosureLocation;
// A part of the array system and also Dependent on its enclosure, which makes it the link between
// the controller side and the enclosure side.
class ZMV_VZStorageEnclosureProcessor;
// Stands between drives and volumes: Dependent on a drive and Antecedent of a volume. In
// ZMV_VZSpareExtentStorageExtent both ends have this class, so only the role names tell the spare
// (Antecedent) from the extent that depends on it.
class ZMV_VZStorageExtent;
// Takes its space from the primordial pool and is the Antecedent of the volumes. It groups the
// extents too, which are in addition parts of the array system.
class ZMV_VZStoragePool;
// Member extents and spare extents use different associations: members have the role Member, while
// a spare is the Antecedent on which the set depends.
class ZMV_VZStorageRedundancySet;
// Its association with a volume adds IsCurrent and IsDefault through
// markSettingAsCurrentAndDefault().
class ZMV_VZStorageSetting;
// Hosted by the computer system and not by a controller. The array systems are its members, so one
// collection can bring several controllers together.
class ZMV_VZStorageSpecificCollection;
// Both ends of ZMV_VZCacheVolumeStorageVolume have this class: the cache volume is the Antecedent,
// and the volume that uses it the Dependent. Code that publishes this association must not mix up
// the two.
class ZMV_VZStorageVolume;
// Part of the array system like ZMV_VZISASPort, but without an association with the port
// controller.
class ZMV_VZTSASPort;
// Besides its port and the array system, it is linked to the drive as the AvailableSAP, so a drive
// is matched with its port through this endpoint.
class ZMV_VZTSASSCSIProtocolEndpoint;
// Linked twice: to the drive as upgradable firmware, and to the array system as installed
// software.
class ZMV_VZTallowDriveCarrierAppFirmware;
// Has the same pair of associations as the carrier's application firmware, but under separate
// class names, so a change to one pair usually has to be made to the other.
class ZMV_VZTallowDriveCarrierBootldrFirmware;

// These functions add the properties that some associations have besides their two ends.
void addDeviceAccessAndNumber(CmpiCpp::CmpiInstance& instance, ZMV_VZStorageVolume const& volume);
// Passed to AssociationWithProperties by ZMV_VZPrimordialPoolStoragePool. The type named just
// before the function there must agree with the second parameter here.
void addSpaceConsumedOnDrives(CmpiCpp::CmpiInstance& instance, Controller const& controller);
// Used by ZMV_VZStoragePoolStorageVolume. It takes the controller although one end is a volume,
// because the sum needs the list of all volumes.
void addSpaceConsumedByVolumes(CmpiCpp::CmpiInstance& instance, Controller const& controller);
// Takes the setting, which is an end of its association, so no controller has to be supplied.
void markSettingAsCurrentAndDefault(CmpiCpp::CmpiInstance& instance, ZMV_VZStorageSetting const&);

// clang-format off
// Controllers
using ZMV_VZComputerSystemArraySystem = AssociationOf<"ZMV_VZComputerSystemArraySystem",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_VZArraySystem>>;
using ZMV_VZComputerSystemPortController = AssociationOf<"ZMV_VZComputerSystemPortController",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_VZPortController>>;
using ZMV_VZPortControllerPCIDevice = AssociationOf<"ZMV_VZPortControllerPCIDevice",
    Role<"SystemElement", PCIDevice>, Role<"SameElement", ZMV_VZPortController>>;
using ZMV_VZArraySystemArrayController = AssociationOf<"ZMV_VZArraySystemArrayController",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZArrayController>>;
using ZMV_VZArraySystemPortController = AssociationOf<"ZMV_VZArraySystemPortController",
    Role<"SameElement", ZMV_VZArraySystem>, Role<"SystemElement", ZMV_VZPortController>>;
using ZMV_VZArraySystemDAPort = AssociationOf<"ZMV_VZArraySystemDAPort",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZDAPort>>;
using ZMV_VZArraySystemSCSIProtocolEndpoint = AssociationOf<"ZMV_VZArraySystemSCSIProtocolEndpoint",
    Role<"Antecedent", ZMV_VZArraySystem>, Role<"Dependent", ZMV_VZSCSIProtocolEndpoint>>;
using ZMV_VZArraySystemSCSIProtocolController = AssociationOf<"ZMV_VZArraySystemSCSIProtocolController",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZSCSIProtocolController>>;
using ZMV_VZDAPortSCSIProtocolEndpoint = AssociationOf<"ZMV_VZDAPortSCSIProtocolEndpoint",
    Role<"Dependent", ZMV_VZSCSIProtocolEndpoint>, Role<"Antecedent", ZMV_VZDAPort>>;
using ZMV_VZSCSIProtocolEndpointSCSIProtocolController = AssociationOf<
    "ZMV_VZSCSIProtocolEndpointSCSIProtocolController",
    Role<"AvailableSAP", ZMV_VZSCSIProtocolEndpoint>, Role<"ManagedElement", ZMV_VZSCSIProtocolController>>;
using ZMV_VZArraySystemFirmware = AssociationOf<"ZMV_VZArraySystemFirmware",
    Role<"System", ZMV_VZArraySystem>, Role<"InstalledSoftware", ZMV_VZFirmware>>;
using ZMV_VZFirmwareArraySystem = UpgradableFirmwareIdentityOf<"ZMV_VZFirmwareArraySystem",
    Role<"Dependent", ZMV_VZArraySystem>, Role<"Antecedent", ZMV_VZFirmware>, 2, 6>;
using ZMV_VZArrayControllerLicense = AssociationOf<"ZMV_VZArrayControllerLicense",
    Role<"Dependent", ZMV_VZArrayController>, Role<"Antecedent", ZMV_VZLicense>>;

// Physical packages of controllers
using ZMV_VZPhysicalPackageArraySystem = AssociationOf<"ZMV_VZPhysicalPackageArraySystem",
    Role<"Dependent", ZMV_VZArraySystem>, Role<"Antecedent", ZMV_VZPhysicalPackage>>;
using ZMV_VZPhysicalPackagePortController = AssociationOf<"ZMV_VZPhysicalPackagePortController",
    Role<"Dependent", ZMV_VZPortController>, Role<"Antecedent", ZMV_VZPhysicalPackage>>;
using ZMV_VZArrayControllerPhysicalPackageArrayController = AssociationOf<
    "ZMV_VZArrayControllerPhysicalPackageArrayController",
    Role<"Dependent", ZMV_VZArrayController>, Role<"Antecedent", ZMV_VZArrayControllerPhysicalPackage>>;
using ZMV_VZPhysicalPackageArrayControllerPhysicalPackage = AssociationOf<
    "ZMV_VZPhysicalPackageArrayControllerPhysicalPackage",
    Role<"PartComponent", ZMV_VZArrayControllerPhysicalPackage>, Role<"GroupComponent", ZMV_VZPhysicalPackage>>;
using ZMV_VZProductPhysicalPackage = AssociationOf<"ZMV_VZProductPhysicalPackage",
    Role<"GroupComponent", ZMV_VZProduct>, Role<"PartComponent", ZMV_VZPhysicalPackage>>;
using ZMV_VZPhysicalPackageArraySystemLocation = AssociationOf<"ZMV_VZPhysicalPackageArraySystemLocation",
    Role<"PhysicalLocation", ZMV_VZArraySystemLocation>, Role<"Element", ZMV_VZPhysicalPackage>>;
using ZMV_VZArrayControllerPhysicalPackageArrayControllerLocation = AssociationOf<
    "ZMV_VZArrayControllerPhysicalPackageArrayControllerLocation",
    Role<"PhysicalLocation", ZMV_VZArrayControllerLocation>, Role<"Element", ZMV_VZArrayControllerPhysicalPackage>>;

// SAS ports of controllers
using ZMV_VZArraySystemISASPort = AssociationOf<"ZMV_VZArraySystemISASPort",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZISASPort>>;
using ZMV_VZArraySystemISASSCSIProtocolEndpoint = AssociationOf<"ZMV_VZArraySystemISASSCSIProtocolEndpoint",
    Role<"Antecedent", ZMV_VZArraySystem>, Role<"Dependent", ZMV_VZISASSCSIProtocolEndpoint>>;
using ZMV_VZISASPortISASSCSIProtocolEndpoint = AssociationOf<"ZMV_VZISASPortISASSCSIProtocolEndpoint",
    Role<"Dependent", ZMV_VZISASSCSIProtocolEndpoint>, Role<"Antecedent", ZMV_VZISASPort>>;
using ZMV_VZPortControllerISASPort = AssociationOf<"ZMV_VZPortControllerISASPort",
    Role<"Dependent", ZMV_VZISASPort>, Role<"Antecedent", ZMV_VZPortController>>;

// Storage pools
using ZMV_VZArraySystemPrimordialPool = AssociationOf<"ZMV_VZArraySystemPrimordialPool",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZPrimordialPool>>;
using ZMV_VZArraySystemStoragePool = AssociationOf<"ZMV_VZArraySystemStoragePool",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZStoragePool>>;
using ZMV_VZPrimordialPoolStoragePool = AssociationWithProperties<AssociationOf<"ZMV_VZPrimordialPoolStoragePool",
    Role<"Dependent", ZMV_VZStoragePool>, Role<"Antecedent", ZMV_VZPrimordialPool>>,
    Controller const&, addSpaceConsumedOnDrives>;
using ZMV_VZPrimordialPoolStorageCapabilities = AssociationOf<"ZMV_VZPrimordialPoolStorageCapabilities",
    Role<"ManagedElement", ZMV_VZPrimordialPool>, Role<"Capabilities", ZMV_VZStorageCapabilities>>;
using ZMV_VZStoragePoolStorageCapabilities = AssociationOf<"ZMV_VZStoragePoolStorageCapabilities",
    Role<"ManagedElement", ZMV_VZStoragePool>, Role<"Capabilities", ZMV_VZStorageCapabilities>>;
using ZMV_VZStoragePoolStorageExtent = AssociationOf<"ZMV_VZStoragePoolStorageExtent",
    Role<"GroupComponent", ZMV_VZStoragePool>, Role<"PartComponent", ZMV_VZStorageExtent>>;

// The collection of all controllers
using ZMV_VZStorageGroupHostedCollection = AssociationOf<"ZMV_VZStorageGroupHostedCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_VZStorageSpecificCollection>>;
using ZMV_VZStorageSpecificCollectionArraySystem = AssociationOf<"ZMV_VZStorageSpecificCollectionArraySystem",
    Role<"Member", ZMV_VZArraySystem>, Role<"Collection", ZMV_VZStorageSpecificCollection>>;

// Drives
using ZMV_VZArraySystemDiskDrive = AssociationOf<"ZMV_VZArraySystemDiskDrive",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZDiskDrive>>;
using ZMV_VZArraySystemStorageExtent = AssociationOf<"ZMV_VZArraySystemStorageExtent",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZStorageExtent>>;
using ZMV_VZDiskDriveStorageExtent = AssociationOf<"ZMV_VZDiskDriveStorageExtent",
    Role<"Antecedent", ZMV_VZDiskDrive>, Role<"Dependent", ZMV_VZStorageExtent>>;
using ZMV_VZDiskDriveDiskDriveFirmware = UpgradableFirmwareIdentityOf<"ZMV_VZDiskDriveDiskDriveFirmware",
    Role<"Dependent", ZMV_VZDiskDrive>, Role<"Antecedent", ZMV_VZDiskDriveFirmware>, 2, 6>;
using ZMV_VZDiskDriveMediaAccessStatData = AssociationOf<"ZMV_VZDiskDriveMediaAccessStatData",
    Role<"ManagedElement", ZMV_VZDiskDrive>, Role<"Stats", ZMV_VZMediaAccessStatData>>;
using ZMV_VZDiskPhysicalPackageDiskDrive = AssociationOf<"ZMV_VZDiskPhysicalPackageDiskDrive",
    Role<"Dependent", ZMV_VZDiskDrive>, Role<"Antecedent", ZMV_VZDiskPhysicalPackage>>;
using ZMV_VZDiskPhysicalPackageDiskDriveLocation = AssociationOf<"ZMV_VZDiskPhysicalPackageDiskDriveLocation",
    Role<"PhysicalLocation", ZMV_VZDiskDriveLocation>, Role<"Element", ZMV_VZDiskPhysicalPackage>>;
using ZMV_VZTallowDrvCarrierAppElementFirmwareIdentity = UpgradableFirmwareIdentityOf<
    "ZMV_VZTallowDrvCarrierAppElementFirmwareIdentity",
    Role<"Dependent", ZMV_VZDiskDrive>, Role<"Antecedent", ZMV_VZTallowDriveCarrierAppFirmware>, 2, 6>;
using ZMV_VZTallowDrvCarrierAppInstalledFirmwareIdentity = AssociationOf<
    "ZMV_VZTallowDrvCarrierAppInstalledFirmwareIdentity",
    Role<"System", ZMV_VZArraySystem>, Role<"InstalledSoftware", ZMV_VZTallowDriveCarrierAppFirmware>>;
using ZMV_VZTallowDrvCarrierBootldrElementFirmwareIdentity = UpgradableFirmwareIdentityOf<
    "ZMV_VZTallowDrvCarrierBootldrElementFirmwareIdentity",
    Role<"Dependent", ZMV_VZDiskDrive>, Role<"Antecedent", ZMV_VZTallowDriveCarrierBootldrFirmware>, 2, 6>;
using ZMV_VZTallowDrvCarrierBootldrInstalledFirmwareIdentity = AssociationOf<
    "ZMV_VZTallowDrvCarrierBootldrInstalledFirmwareIdentity",
    Role<"System", ZMV_VZArraySystem>, Role<"InstalledSoftware", ZMV_VZTallowDriveCarrierBootldrFirmware>>;

// SAS ports of drives
using ZMV_VZArraySystemTSASPort = AssociationOf<"ZMV_VZArraySystemTSASPort",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZTSASPort>>;
using ZMV_VZArraySystemTSASSCSIProtocolEndpoint = AssociationOf<"ZMV_VZArraySystemTSASSCSIProtocolEndpoint",
    Role<"Antecedent", ZMV_VZArraySystem>, Role<"Dependent", ZMV_VZTSASSCSIProtocolEndpoint>>;
using ZMV_VZTSASPortTSASSCSIProtocolEndpoint = AssociationOf<"ZMV_VZTSASPortTSASSCSIProtocolEndpoint",
    Role<"Dependent", ZMV_VZTSASSCSIProtocolEndpoint>, Role<"Antecedent", ZMV_VZTSASPort>>;
using ZMV_VZDiskDriveTSASSCSIProtocolEndpoint = AssociationOf<"ZMV_VZDiskDriveTSASSCSIProtocolEndpoint",
    Role<"AvailableSAP", ZMV_VZTSASSCSIProtocolEndpoint>, Role<"ManagedElement", ZMV_VZDiskDrive>>;

// Enclosures
using ZMV_VZPhysicalPackageStorageEnclosure = AssociationOf<"ZMV_VZPhysicalPackageStorageEnclosure",
    Role<"PartComponent", ZMV_VZStorageEnclosure>, Role<"GroupComponent", ZMV_VZPhysicalPackage>>;
using ZMV_VZStorageEnclosureEnclosureLocation = AssociationOf<"ZMV_VZStorageEnclosureEnclosureLocation",
    Role<"PhysicalLocation", ZMV_VZStorageEnclosureLocation>, Role<"Element", ZMV_VZStorageEnclosure>>;
using ZMV_VZStorageEnclosureStorageEnclosureProcessor = AssociationOf<"ZMV_VZStorageEnclosureStorageEnclosureProcessor",
    Role<"Dependent", ZMV_VZStorageEnclosureProcessor>, Role<"Antecedent", ZMV_VZStorageEnclosure>>;
using ZMV_VZArraySystemStorageEnclosureProcessor = AssociationOf<"ZMV_VZArraySystemStorageEnclosureProcessor",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZStorageEnclosureProcessor>>;
using ZMV_VZStorageEnclosureProcessorEnclosureFirmware = UpgradableFirmwareIdentityOf<
    "ZMV_VZStorageEnclosureProcessorEnclosureFirmware",
    Role<"Dependent", ZMV_VZStorageEnclosureProcessor>, Role<"Antecedent", ZMV_VZEnclosureFirmware>, 2, 6>;
using ZMV_VZStorageEnclosureDriveCage = AssociationOf<"ZMV_VZStorageEnclosureDriveCage",
    Role<"PartComponent", ZMV_VZDriveCage>, Role<"GroupComponent", ZMV_VZStorageEnclosure>>;
using ZMV_VZDriveCageDriveCageLocation = AssociationOf<"ZMV_VZDriveCageDriveCageLocation",
    Role<"PhysicalLocation", ZMV_VZDriveCageLocation>, Role<"Element", ZMV_VZDriveCage>>;
using ZMV_VZDriveCageDiskPhysicalPackage = AssociationOf<"ZMV_VZDriveCageDiskPhysicalPackage",
    Role<"PartComponent", ZMV_VZDiskPhysicalPackage>, Role<"GroupComponent", ZMV_VZDriveCage>>;

// Volumes
using ZMV_VZArraySystemStorageVolume = AssociationOf<"ZMV_VZArraySystemStorageVolume",
    Role<"GroupComponent", ZMV_VZArraySystem>, Role<"PartComponent", ZMV_VZStorageVolume>>;
using ZMV_VZSCSIProtocolControllerStorageVolume = AssociationWithProperties<AssociationOf<"ZMV_VZSCSIProtocolControllerStorageVolume",
    Role<"Dependent", ZMV_VZStorageVolume>, Role<"Antecedent", ZMV_VZSCSIProtocolController>>,
    ZMV_VZStorageVolume const&, addDeviceAccessAndNumber>;
using ZMV_VZStoragePoolStorageVolume = AssociationWithProperties<AssociationOf<"ZMV_VZStoragePoolStorageVolume",
    Role<"Antecedent", ZMV_VZStoragePool>, Role<"Dependent", ZMV_VZStorageVolume>>,
    Controller const&, addSpaceConsumedByVolumes>;
using ZMV_VZStorageExtentStorageVolume = AssociationOf<"ZMV_VZStorageExtentStorageVolume",
    Role<"Dependent", ZMV_VZStorageVolume>, Role<"Antecedent", ZMV_VZStorageExtent>>;
using ZMV_VZCacheVolumeStorageVolume = AssociationOf<"ZMV_VZCacheVolumeStorageVolume",
    Role<"Dependent", ZMV_VZStorageVolume>, Role<"Antecedent", ZMV_VZStorageVolume>>;
using ZMV_VZStorageRedundancySetStorageExtent = AssociationOf<"ZMV_VZStorageRedundancySetStorageExtent",
    Role<"Collection", ZMV_VZStorageRedundancySet>, Role<"Member", ZMV_VZStorageExtent>>;
using ZMV_VZSpareExtentStorageRedundancySet = AssociationOf<"ZMV_VZSpareExtentStorageRedundancySet",
    Role<"Dependent", ZMV_VZStorageRedundancySet>, Role<"Antecedent", ZMV_VZStorageExtent>>;
using ZMV_VZSpareExtentStorageExtent = AssociationOf<"ZMV_VZSpareExtentStorageExtent",
    Role<"Antecedent", ZMV_VZStorageExtent>, Role<"Dependent", ZMV_VZStorageExtent>>;
using ZMV_VZStorageVolumeStorageSetting = AssociationWithProperties<AssociationOf<"ZMV_VZStorageVolumeStorageSetting",
    Role<"ManagedElement", ZMV_VZStorageVolume>, Role<"SettingData", ZMV_VZStorageSetting>>,
    ZMV_VZStorageSetting const&, markSettingAsCurrentAndDefault>;
// clang-format on

} // namespace ZMV
