#pragma once

#include "Common/QPConstructDisqualifier.h"
#include "QPConstructDisqualifiers.generated.h"

// All reasons why the build gun refuses to build, dismantle or paint. Their texts are in the string table "Messages_UI".

// General

UCLASS()
class VARNHOLT_API UQPCDInitializing : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInitializing() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Generic/Initializing")) {}
};

UCLASS()
class VARNHOLT_API UQPCDUnaffordable : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDUnaffordable() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/CannotAfford")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidAimLocation : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidAimLocation() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/InvalidAimLocation")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidPlacement : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidPlacement() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/InvalidPlacement")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidFloor : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidFloor() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/FloorTooSteep")) {}
};

UCLASS()
class VARNHOLT_API UQPCDIdenticalOverlappingBuildable : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDIdenticalOverlappingBuildable() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/IdenticalBuildable"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPCDUniqueBuilding : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDUniqueBuilding() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/ThereCanBeOnlyOne")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidUpgradeConnections : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidUpgradeConnections() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Upgrades/Invalid")) {}
};

// Overlaps

UCLASS()
class VARNHOLT_API UQPCDEncroachingClearance : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDEncroachingClearance() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/Clearance")) {}
};

UCLASS()
class VARNHOLT_API UQPCDEncroachingSoftClearance : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDEncroachingSoftClearance()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/OverlappingPossibleClipping"), true)
	{
	}
};

UCLASS()
class VARNHOLT_API UQPCDEncroachingPlayer : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDEncroachingPlayer() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/PlayerInTheWay")) {}
};

UCLASS()
class VARNHOLT_API UQPCDEncroachingCreature : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDEncroachingCreature() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/CreatureInTheWay")) {}
};

UCLASS()
class VARNHOLT_API UQPCDEncroachingVehicle : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDEncroachingVehicle() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/VehicleInTheWay")) {}
};

// Buildings that must, or must not, be attached to a floor, wall or ceiling

UCLASS()
class VARNHOLT_API UQPCDMustSnap : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustSnap() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresSnapToFoundation")) {}
};

UCLASS()
class VARNHOLT_API UQPCDMustSnapWall : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustSnapWall() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresSnapToWall")) {}
};

UCLASS()
class VARNHOLT_API UQPCDMustSnapToCeiling : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustSnapToCeiling() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/CeilingRequired")) {}
};

UCLASS()
class VARNHOLT_API UQPCDShouldntSnap : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDShouldntSnap() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/CannotSnapToFoundation")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidSignSize : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidSignSize() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Signs/CannotSnap")) {}
};

// Blueprints

UCLASS()
class VARNHOLT_API UQPCDIntersectingBlueprintDesigner : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDIntersectingBlueprintDesigner() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BlueprintDesigner/Overlapping"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPCDNotAllowedInBlueprint : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNotAllowedInBlueprint() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BlueprintDesigner/CannotBePlaced")) {}
};

UCLASS()
class VARNHOLT_API UQPCDDesignerWorldCommingling : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDDesignerWorldCommingling() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BlueprintDesigner/CannotConnect")) {}
};

// Resources

UCLASS()
class VARNHOLT_API UQPCDNeedsResourceNode : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNeedsResourceNode() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresResourceNode")) {}
};

UCLASS()
class VARNHOLT_API UQPCDNeedsFrackingCoreNode : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNeedsFrackingCoreNode() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresFrackingCoreNode")) {}
};

UCLASS()
class VARNHOLT_API UQPCDNeedsFrackingSatelliteNode : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNeedsFrackingSatelliteNode()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresFrackingSatelliteNode"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPCDNeedsWaterVolume : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNeedsWaterVolume() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresDeepWater")) {}
};

UCLASS()
class VARNHOLT_API UQPCDResourceIsTooShallow : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDResourceIsTooShallow() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Resources/NotDeepEnough")) {}
};

UCLASS()
class VARNHOLT_API UQPCDResourceNodeIsOccuped : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDResourceNodeIsOccuped() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Resources/NodeOccupied")) {}
};

UCLASS()
class VARNHOLT_API UQPCDResourceDeposit : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDResourceDeposit() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Resources/PlaceExtractorOnNode")) {}
};

// Belts

UCLASS()
class VARNHOLT_API UQPCDBeltMustSnap : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDBeltMustSnap() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/SnapToConveyorPole")) {}
};

UCLASS()
class VARNHOLT_API UQPCDConveyorInvalidShape : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDConveyorInvalidShape() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/InvalidShape")) {}
};

UCLASS()
class VARNHOLT_API UQPCDConveyorTooLong : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDConveyorTooLong() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/TooLong")) {}
};

UCLASS()
class VARNHOLT_API UQPCDConveyorTooShort : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDConveyorTooShort() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/TooShort")) {}
};

UCLASS()
class VARNHOLT_API UQPCDConveyorTooSteep : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDConveyorTooSteep() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/TooSteep")) {}
};

UCLASS()
class VARNHOLT_API UQPCDConveyorAttachmentTooSharpTurn : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDConveyorAttachmentTooSharpTurn() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Belts/TooSharp")) {}
};

// Pipes

UCLASS()
class VARNHOLT_API UQPCDPipeMustSnap : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeMustSnap() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/RequiresSnapToPipeSupport")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeInvalidShape : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeInvalidShape() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/InvalidShape")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeNoPathFound : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeNoPathFound() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/NoPath")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeTooLong : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeTooLong() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/TooLong")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeTooShort : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeTooShort() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/TooShort")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeAttachmentTooSharpTurn : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeAttachmentTooSharpTurn() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/TooSharp")) {}
};

UCLASS()
class VARNHOLT_API UQPCDPipeFluidTypeMismatch : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDPipeFluidTypeMismatch() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Pipes/DifferentFluids")) {}
};

// Wires

UCLASS()
class VARNHOLT_API UQPCDWireSnap : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDWireSnap() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/PowerLines/RequiresHookUpToConnection")) {}
};

UCLASS()
class VARNHOLT_API UQPCDWireTooLong : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDWireTooLong() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/PowerLines/WireTooLong")) {}
};

UCLASS()
class VARNHOLT_API UQPCDWireConnectionAlreadyExists : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDWireConnectionAlreadyExists() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/PowerLines/AlreadyConnected")) {}
};

UCLASS()
class VARNHOLT_API UQPCDWireTooManyConnections : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDWireTooManyConnections() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/PowerLines/CantConnectMore")) {}
};

// Railways and roads

UCLASS()
class VARNHOLT_API UQPCDMustHaveRailRoadTrack : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustHaveRailRoadTrack() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/RequiresRailroad")) {}
};

UCLASS()
class VARNHOLT_API UQPCDMustAttachToTrainPlatform : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustAttachToTrainPlatform()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/RequiresPlacedInlineWithPlatform"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPCDNotEnoughSpaceOnTrack : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDNotEnoughSpaceOnTrack() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/NoSpace")) {}
};

UCLASS()
class VARNHOLT_API UQPCDTrackTooLong : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDTrackTooLong() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/TooLong")) {}
};

UCLASS()
class VARNHOLT_API UQPCDTrackTooShort : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDTrackTooShort() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/TooShort")) {}
};

UCLASS()
class VARNHOLT_API UQPCDRoadTooShort : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDRoadTooShort() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Roads/TooShort")) {}
};

UCLASS()
class VARNHOLT_API UQPCDTrackTooSteep : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDTrackTooSteep() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/TooSteep")) {}
};

UCLASS()
class VARNHOLT_API UQPCDTrackTrunToSharp : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDTrackTrunToSharp() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/TurnTooSharp")) {}
};

UCLASS()
class VARNHOLT_API UQPCDInvalidDoubleSwitch : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidDoubleSwitch() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/SwitchTooClose")) {}
};

UCLASS()
class VARNHOLT_API UQPCDTooManySwitchPositions : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDTooManySwitchPositions() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/BuildMode/SwitchPositionsTooMany")) {}
};

UCLASS()
class VARNHOLT_API UQPCDSignalAlreadyPlaced : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDSignalAlreadyPlaced() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/OtherSignal")) {}
};

UCLASS()
class VARNHOLT_API UQPCDSignalCannotBePlaceAtTheEndOfATrack : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDSignalCannotBePlaceAtTheEndOfATrack()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/RailroadTracks/EndOfTrack"))
	{
	}
};

// Drones

UCLASS()
class VARNHOLT_API UQPCDMustSnapStation : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDMustSnapStation() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Drones/RequiresSnapToPort")) {}
};

UCLASS()
class VARNHOLT_API UQPCDOccupiedStation : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDOccupiedStation() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Drones/PortOccupied")) {}
};

UCLASS()
class VARNHOLT_API UQPCDDroneStationHasDrone : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDDroneStationHasDrone() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Drones/AssignedToDronePort")) {}
};

// Dismantling

/** A player is in the vehicle. */
UCLASS()
class VARNHOLT_API UQPDDVehicleHasDriver : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDVehicleHasDriver() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/OccupiedVehicle")) {}
};

// Painting

UCLASS()
class VARNHOLT_API UQPCDInvalidCustomizationTarget : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDInvalidCustomizationTarget() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Customization/InvalidTarget")) {}
};

UCLASS()
class VARNHOLT_API UQPCDCustomizationAlreadyApplied : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPCDCustomizationAlreadyApplied() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Customization/AlreadyApplied")) {}
};
