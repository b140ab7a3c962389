#pragma once

#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintSubsystem.generated.h"

class AQPBuildable;
class AQPBuildableBlueprintDesigner;
class AQPBuildEffectActor;

/** The common effect of all that was placed with one blueprint. */
USTRUCT()
struct FBlueprintBuildEffectData
{
	GENERATED_BODY()

	UPROPERTY()
	FTransform Transform;
	UPROPERTY()
	int32 ID = INDEX_NONE;
	/** How many will come; 0 until the server has told. */
	UPROPERTY()
	int32 NumBuildables = 0;
	/** Who placed it. */
	UPROPERTY()
	TWeakObjectPtr<APawn> Instigator;

	// Those that are there on this machine.

	TArray<TWeakObjectPtr<AQPBuildable>> Buildables;
	TArray<FLightweightBuildableID> LightweightData;
	/** Seconds since the first of them, or the server's word. */
	float Age = 0;
};

/** Keeps the blueprints that players drew, and builds them. Knows the rooms in which they are drawn. */
UCLASS()
class VARNHOLT_API AQPBlueprintSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPBlueprintSubsystem();
	static AQPBlueprintSubsystem* Get(const UWorld* world);
	void Tick(float dt) override;

	void AddBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigners.AddUnique(designer); }
	void RemoveBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigners.Remove(designer); }
	/** The one that contains the place, or null. */
	AQPBuildableBlueprintDesigner* IsLocationInsideABlueprintDesigner(const FVector& location) const;
	/** Whether a building of that class may stand in one. */
	bool IsAllowedInBlueprintDesigner(const UClass* buildClass) const;

	// How it appears (QPBlueprintBuildEffects.cpp). Its buildings hide as they arrive, and take shape once all are there.

	/** Server: for all that is about to be placed together. Buildings get it before they begin to play. */
	int32 GetUniqueBlueprintBuildEffectID();
	/** Server: after that, for everybody. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_AddBlueprintBuildEffectData(const FBlueprintBuildEffectData& buildEffectData);
	void NotifyBuildableWithBlueprintBuildIDSet(AQPBuildable* buildable, int32 id);
	void NotifyRuntimeInstanceWithBlueprintBuildIDSet(int32 id, const FLightweightBuildableID& instance);

protected:
	/** Null for the one of single buildings. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildEffectActor> mDefaultBuildEffectActor;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBlacklistedDesignerBuildables;

private:
	FBlueprintBuildEffectData& FindOrAddBuildEffect(int32 id);
	void StartBuildEffect(const FBlueprintBuildEffectData& data);

	TArray<FBlueprintBuildEffectData> mPendingBlueprintBuildEffects;
	int32 mBlueprintBuildEffectID = 0;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableBlueprintDesigner>> mBlueprintDesigners;
};
