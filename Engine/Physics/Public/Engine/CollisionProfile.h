#pragma once

#include "Engine/EngineTypes.h"
#include "UObject/Object.h"
#include "CollisionProfile.generated.h"

/** Response to one channel. The channel is identified by the name that the project has given it. */
USTRUCT()
struct FResponseChannel
{
	GENERATED_BODY()

	UPROPERTY()
	FName Channel;
	UPROPERTY()
	TEnumAsByte<ECollisionResponse> Response = ECR_Block;
};

/** A named set of collision settings. */
USTRUCT()
struct FCollisionResponseTemplate
{
	GENERATED_BODY()

	UPROPERTY()
	FName Name;
	UPROPERTY()
	TEnumAsByte<ECollisionEnabled::Type> CollisionEnabled = ECollisionEnabled::QueryAndPhysics;
	UPROPERTY()
	FName ObjectTypeName;
	UPROPERTY()
	TArray<FResponseChannel> CustomResponses;
	/** Response to all channels that are not in CustomResponses. ECR_MAX means the default response of each channel. */
	UPROPERTY()
	TEnumAsByte<ECollisionResponse> OtherResponses = ECR_MAX;

	/** Object type and responses, computed from the names that the configuration contains. */
	TEnumAsByte<ECollisionChannel> ObjectType = ECC_WorldStatic;
	FCollisionResponseContainer ResponseToChannels;
};

/** Name and settings of a channel that the project defines. */
USTRUCT()
struct FCustomChannelSetup
{
	GENERATED_BODY()

	UPROPERTY()
	TEnumAsByte<ECollisionChannel> Channel = ECC_GameTraceChannel1;
	UPROPERTY()
	FName Name;
	UPROPERTY()
	TEnumAsByte<ECollisionResponse> DefaultResponse = ECR_Block;
	/** True for a trace channel, false for an object type. */
	UPROPERTY()
	bool bTraceType = false;
	/** True if queries for static objects find bodies of this type. */
	UPROPERTY()
	bool bStaticObject = false;
};

/**
 * Collision profiles and channels from the project's engine configuration.
 *
 * Loaded on first use. Afterwards any thread may read them.
 */
UCLASS(Config = Engine, DefaultConfig)
class ENGINE_API UCollisionProfile : public UObject
{
	GENERATED_BODY()

public:
	static UCollisionProfile* Get();

	/** Returns null if there is no profile with this name, which is logged once for each name. */
	const FCollisionResponseTemplate* FindProfile(FName name) const;
	/** Finds a channel by its engine or project name. Returns ECC_MAX if there is none. */
	ECollisionChannel FindChannel(FName name) const;
	/** Returns a bit mask of the object types that the project marks as static (see bStaticObject). */
	uint32 GetStaticObjectTypes() const { return StaticObjectTypes; }

	void PostInitProperties() override;
	/** Computes all other members from the configured ones. Has to be called after a configured member was changed. */
	void LoadProfileConfig();

private:
	UPROPERTY(GlobalConfig)
	TArray<FCollisionResponseTemplate> Profiles;
	UPROPERTY(GlobalConfig)
	TArray<FCustomChannelSetup> DefaultChannelResponses;

	TMap<FName, FCollisionResponseTemplate> ProfilesByName;
	FName ChannelNames[ECC_MAX];
	FCollisionResponseContainer DefaultResponses;
	uint32 StaticObjectTypes = 0;
};
