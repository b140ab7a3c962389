#pragma once

// The small types that actors, components, worlds and everything beside them share.

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "Engine/TimerHandle.h"
#include "UObject/ScriptDelegates.h"
#include "EngineTypes.generated.h"

/** A timer's callback, bound by the name of a reflected function. */
DECLARE_DYNAMIC_DELEGATE(FTimerDynamicDelegate);

/** What a machine may do with an actor. On the server every actor is an authority; a client has authority over what it spawned itself. */
UENUM()
enum ENetRole : int
{
	ROLE_None,
	ROLE_SimulatedProxy,
	ROLE_AutonomousProxy,
	ROLE_Authority,
	ROLE_MAX
};

/** How deep a replicated actor sleeps. The order counts: everything beyond awake is a kind of sleep. */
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

/** Why an actor ends. Only an actor that was destroyed is gone for good. */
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

/** What a context object without a world means to the caller. */
enum class EGetWorldErrorMode
{
	ReturnNull,
	LogAndReturnNull,
	Assert
};

/** What becomes of an actor whose place is taken already. */
UENUM()
enum class ESpawnActorCollisionHandlingMethod : uint8
{
	Undefined,
	AlwaysSpawn,
	AdjustIfPossibleButAlwaysSpawn,
	AdjustIfPossibleButDontSpawnIfColliding,
	DontSpawnIfColliding
};

/** How the scale of a spawn transform meets the scale that the root component has by itself. */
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

/** What a move means to simulated bodies: a swing they are dragged along by, or a jump that leaves their speed alone. */
enum class ETeleportType : uint8
{
	None,
	TeleportPhysics,
	ResetPhysics
};

/** Why a component's transform changed. */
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

/** Where a spawned effect or sound stands relative to what it is attached to. */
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

/** Says for location, rotation and scale apart what an attachment keeps. */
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

/** The same for letting go. */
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

/** What a body is, and what a trace looks for. Settings and saves hold the numbers; game channel n has number 13 + n. */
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

/** Weakest first: of two answers the weaker one holds. */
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

/** A body's answer to each channel. Blocks everything until told otherwise. */
USTRUCT()
struct ENGINE_API FCollisionResponseContainer
{
	GENERATED_BODY()

	FCollisionResponseContainer() { SetAllChannels(ECR_Block); }
	explicit FCollisionResponseContainer(ECollisionResponse response) { SetAllChannels(response); }

	/** True when the answer changed. */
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

/** How an impulse around a point loses strength towards its radius. */
UENUM()
enum ERadialImpulseFalloff : int
{
	RIF_Constant,
	RIF_Linear,
	RIF_MAX
};

/** How a character moves. The numbers travel and are saved. */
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

/** Which pawns an AI controller takes over by itself. */
UENUM()
enum class EAutoPossessAI : uint8
{
	Disabled,
	PlacedInWorld,
	Spawned,
	PlacedInWorldOrSpawned
};

/** Place, turn and speed of one simulated body, as they travel between machines. */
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
	/** Degrees a second. */
	UPROPERTY()
	FVector AngVel = FVector::ZeroVector;
	UPROPERTY()
	uint8 Flags = 0;
};
