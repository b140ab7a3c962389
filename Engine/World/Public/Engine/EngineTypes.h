#pragma once

// Basic types shared by actors, components and worlds.

#include "CoreMinimal.h"
#include "Engine/TimerHandle.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ScriptDelegates.h"
#include "EngineTypes.generated.h"

/** A timer's callback, bound by the name of a reflected function. */
DECLARE_DYNAMIC_DELEGATE(FTimerDynamicDelegate);

/** Defines whether this process has authority over an actor. A client has authority only over actors that it spawned itself. */
UENUM()
enum ENetRole : int
{
	ROLE_None,
	ROLE_SimulatedProxy,
	ROLE_AutonomousProxy,
	ROLE_Authority,
	ROLE_MAX
};

/** Dormancy of a replicated actor. The order matters: every value above DORM_Awake means dormant. */
UENUM()
enum ENetDormancy : int
{
	DORM_Never,
	DORM_Awake,
	DORM_DormantAll,
	DORM_DormantPartial,
	DORM_Initial,
	DORM_MAX
};

/** Why an actor ends play. Unless it was destroyed, the actor may be loaded again with its level. */
UENUM()
namespace EEndPlayReason
{
	enum Type : int
	{
		Destroyed,
		LevelTransition,
		EndPlayInEditor,
		RemovedFromWorld,
		Quit
	};
}

UENUM()
namespace EWorldType
{
	enum Type : int
	{
		None,
		Game,
		Editor,
		PIE,
		EditorPreview,
		GamePreview,
		GameRPC,
		Inactive
	};
}

/** What a function does if its context object has no world. */
enum class EGetWorldErrorMode
{
	ReturnNull,
	LogAndReturnNull,
	Assert
};

/** Handling of a spawned actor whose location is blocked. */
UENUM()
enum class ESpawnActorCollisionHandlingMethod : uint8
{
	Undefined,
	AlwaysSpawn,
	AdjustIfPossibleButAlwaysSpawn,
	AdjustIfPossibleButDontSpawnIfColliding,
	DontSpawnIfColliding
};

/** How the scale of a spawn transform is combined with the root component's own scale. */
UENUM()
enum class ESpawnActorScaleMethod : uint8
{
	OverrideRootScale,
	MultiplyWithRoot,
	SelectDefaultAtRuntime
};

UENUM()
namespace EComponentMobility
{
	enum Type : int
	{
		Static,
		Stationary,
		Movable
	};
}

UENUM()
enum class EComponentCreationMethod : uint8
{
	Native,
	SimpleConstructionScript,
	UserConstructionScript,
	Instance
};

/** How a move should affect simulated bodies. The engine ignores this value: moving a simulated body never changes its velocity. */
enum class ETeleportType : uint8
{
	None,
	TeleportPhysics,
	ResetPhysics
};

enum class EUpdateTransformFlags : int32
{
	None = 0,
	SkipPhysicsUpdate = 1,
	PropagateFromParent = 2,
	OnlyUpdateIfUsingSocket = 4
};
ENUM_CLASS_FLAGS(EUpdateTransformFlags)

enum ERelativeTransformSpace : int
{
	RTS_World,
	RTS_Actor,
	RTS_Component,
	RTS_ParentBoneSpace
};

UENUM()
enum class EAttachmentRule : uint8
{
	KeepRelative,
	KeepWorld,
	SnapToTarget
};

UENUM()
enum class EDetachmentRule : uint8
{
	KeepRelative,
	KeepWorld
};

/** Where a spawned effect or sound is placed relative to the component that it is attached to. */
UENUM()
namespace EAttachLocation
{
	enum Type : int
	{
		KeepRelativeOffset,
		KeepWorldPosition,
		SnapToTarget,
		SnapToTargetIncludingScale
	};
}

/** Rules for an attachment, separate for location, rotation and scale. */
struct FAttachmentTransformRules
{
	static const FAttachmentTransformRules KeepRelativeTransform;
	static const FAttachmentTransformRules KeepWorldTransform;
	static const FAttachmentTransformRules SnapToTargetNotIncludingScale;
	static const FAttachmentTransformRules SnapToTargetIncludingScale;

	constexpr FAttachmentTransformRules(EAttachmentRule rule, bool weld) : FAttachmentTransformRules(rule, rule, rule, weld) {}
	constexpr FAttachmentTransformRules(EAttachmentRule location, EAttachmentRule rotation, EAttachmentRule scale, bool weld)
		: LocationRule(location), RotationRule(rotation), ScaleRule(scale), bWeldSimulatedBodies(weld)
	{
	}

	EAttachmentRule LocationRule;
	EAttachmentRule RotationRule;
	EAttachmentRule ScaleRule;
	bool bWeldSimulatedBodies;
};

inline constexpr FAttachmentTransformRules FAttachmentTransformRules::KeepRelativeTransform(EAttachmentRule::KeepRelative, false);
inline constexpr FAttachmentTransformRules FAttachmentTransformRules::KeepWorldTransform(EAttachmentRule::KeepWorld, false);
inline constexpr FAttachmentTransformRules FAttachmentTransformRules::SnapToTargetNotIncludingScale(
	EAttachmentRule::SnapToTarget, EAttachmentRule::SnapToTarget, EAttachmentRule::KeepWorld, false);
inline constexpr FAttachmentTransformRules FAttachmentTransformRules::SnapToTargetIncludingScale(
	EAttachmentRule::SnapToTarget, false);

/** Rules for a detachment, separate for location, rotation and scale. */
struct FDetachmentTransformRules
{
	static const FDetachmentTransformRules KeepRelativeTransform;
	static const FDetachmentTransformRules KeepWorldTransform;

	constexpr FDetachmentTransformRules(EDetachmentRule rule, bool callModify)
		: FDetachmentTransformRules(rule, rule, rule, callModify)
	{
	}
	constexpr FDetachmentTransformRules(
		EDetachmentRule location, EDetachmentRule rotation, EDetachmentRule scale, bool callModify)
		: LocationRule(location), RotationRule(rotation), ScaleRule(scale), bCallModify(callModify)
	{
	}

	EDetachmentRule LocationRule;
	EDetachmentRule RotationRule;
	EDetachmentRule ScaleRule;
	bool bCallModify;
};

inline constexpr FDetachmentTransformRules FDetachmentTransformRules::KeepRelativeTransform(EDetachmentRule::KeepRelative, true);
inline constexpr FDetachmentTransformRules FDetachmentTransformRules::KeepWorldTransform(EDetachmentRule::KeepWorld, true);

/** Object type of a body, or channel of a trace. Settings and saves store the numbers, so existing values must not change. */
UENUM()
enum ECollisionChannel : int
{
	ECC_WorldStatic,
	ECC_WorldDynamic,
	ECC_Pawn,
	ECC_Visibility,
	ECC_Camera,
	ECC_PhysicsBody,
	ECC_Vehicle,
	ECC_Destructible,
	ECC_EngineTraceChannel1,
	ECC_EngineTraceChannel2,
	ECC_EngineTraceChannel3,
	ECC_EngineTraceChannel4,
	ECC_EngineTraceChannel5,
	ECC_EngineTraceChannel6,
	ECC_GameTraceChannel1,
	ECC_GameTraceChannel2,
	ECC_GameTraceChannel3,
	ECC_GameTraceChannel4,
	ECC_GameTraceChannel5,
	ECC_GameTraceChannel6,
	ECC_GameTraceChannel7,
	ECC_GameTraceChannel8,
	ECC_GameTraceChannel9,
	ECC_GameTraceChannel10,
	ECC_GameTraceChannel11,
	ECC_GameTraceChannel12,
	ECC_GameTraceChannel13,
	ECC_GameTraceChannel14,
	ECC_GameTraceChannel15,
	ECC_GameTraceChannel16,
	ECC_GameTraceChannel17,
	ECC_GameTraceChannel18,
	ECC_MAX
};

/** Ordered from weak to strong. If two bodies respond differently to each other, the weaker response is used. */
UENUM()
enum ECollisionResponse : int
{
	ECR_Ignore,
	ECR_Overlap,
	ECR_Block,
	ECR_MAX
};

UENUM()
namespace ECollisionEnabled
{
	enum Type : int
	{
		NoCollision,
		QueryOnly,
		PhysicsOnly,
		QueryAndPhysics
	};
}

inline bool CollisionEnabledHasQuery(ECollisionEnabled::Type enabled)
{
	return enabled == ECollisionEnabled::QueryOnly || enabled == ECollisionEnabled::QueryAndPhysics;
}

inline bool CollisionEnabledHasPhysics(ECollisionEnabled::Type enabled)
{
	return enabled == ECollisionEnabled::PhysicsOnly || enabled == ECollisionEnabled::QueryAndPhysics;
}

/** Response of a body or a query to each channel. All responses are ECR_Block by default. */
USTRUCT()
struct ENGINE_API FCollisionResponseContainer
{
	GENERATED_BODY()

	FCollisionResponseContainer() { SetAllChannels(ECR_Block); }
	explicit FCollisionResponseContainer(ECollisionResponse response) { SetAllChannels(response); }

	/** Returns true if the response changed. */
	bool SetResponse(ECollisionChannel channel, ECollisionResponse response)
	{
		const bool changed = Responses[channel] != response;
		Responses[channel] = uint8(response);
		return changed;
	}
	bool SetAllChannels(ECollisionResponse response)
	{
		bool changed = false;
		for (uint8& each : Responses)
		{
			changed |= each != response;
			each = uint8(response);
		}
		return changed;
	}
	ECollisionResponse GetResponse(ECollisionChannel channel) const { return ECollisionResponse(Responses[channel]); }
	bool operator==(const FCollisionResponseContainer&) const = default;

private:
	UPROPERTY()
	uint8 Responses[32];
};

/** How the strength of a radial impulse decreases from its origin to its radius. */
UENUM()
enum ERadialImpulseFalloff : int
{
	RIF_Constant,
	RIF_Linear,
	RIF_MAX
};

/** How a character moves. The numbers are replicated and saved. */
UENUM()
enum EMovementMode : int
{
	MOVE_None,
	MOVE_Walking,
	MOVE_NavWalking,
	MOVE_Falling,
	MOVE_Swimming,
	MOVE_Flying,
	MOVE_Custom,
	MOVE_MAX
};

/** When a pawn gets an AI controller automatically. */
UENUM()
enum class EAutoPossessAI : uint8
{
	Disabled,
	PlacedInWorld,
	Spawned,
	PlacedInWorldOrSpawned
};

/** Replicated state of a simulated body. */
USTRUCT()
struct FRigidBodyState
{
	GENERATED_BODY()

	enum : uint8
	{
		Sleeping = 1,
		NeedsUpdate = 2
	};

	UPROPERTY()
	FVector Position = FVector::ZeroVector;
	UPROPERTY()
	FQuat Quaternion = FQuat::Identity;
	UPROPERTY()
	FVector LinVel = FVector::ZeroVector;
	/** Angular velocity, in degrees per second. */
	UPROPERTY()
	FVector AngVel = FVector::ZeroVector;
	UPROPERTY()
	uint8 Flags = 0;
};
