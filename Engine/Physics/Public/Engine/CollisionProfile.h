#pragma once

#include "Engine/EngineTypes.h"
#include "UObject/Object.h"
#include "CollisionProfile.generated.h"

/** One channel's answer, the channel by the name that the project gave it. */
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
	/** For all channels that are not listed; each channel's own default unless it is set. */
	UPROPERTY()
	TEnumAsByte<ECollisionResponse> OtherResponses = ECR_MAX;

	/** Made of the names above. */
	TEnumAsByte<ECollisionChannel> ObjectType = ECC_WorldStatic;
	FCollisionResponseContainer ResponseToChannels;
};

/** What the project makes of a channel that the engine leaves to it. */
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
	/** For traces only; otherwise bodies may be of this type. */
	UPROPERTY()
	bool bTraceType = false;
	/** Whether a query for all that is static finds bodies of this type. */
	UPROPERTY()
	bool bStaticObject = false;
};

/**
 * The collision profiles and channels of the project, from its engine configuration.
 *
 * Read once, on first use. Any thread may ask from then on.
 */
UCLASS(Config = Engine, DefaultConfig)
class ENGINE_API UCollisionProfile : public UObject
{
	GENERATED_BODY()

public:
	static UCollisionProfile* Get();

	/** Null for an unknown name, which is logged once. */
	const FCollisionResponseTemplate* FindProfile(FName name) const;
	/** By the channel's own name ("Visibility") or the project's; ECC_MAX for an unknown one. */
	ECollisionChannel FindChannel(FName name) const;
	/** A bit for each object type that counts as static. */
	uint32 GetStaticObjectTypes() const { return StaticObjectTypes; }

	void PostInitProperties() override;
	/** Works out what follows from the configured members, after they have changed. */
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
