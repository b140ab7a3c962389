#pragma once

#include "SignificanceManagerAccelerated.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPSignificanceManager.generated.h"

class APawn;
class UParticleSystemComponent;

/** How an object is ranked. Its name is the tag by which the manager knows such objects. */
enum class EQPSignificanceType : uint8
{
	CreatureTag = 0,
	AudioVolume = 1,
	GenericTick = 2,
	ConveyorBelt = 3,
	Factory = 4,
	LowGainSignificance = 5,
	MidGainSignificance = 6,
	HighGainSignificance = 7,
	AmbientSoundSpline = 8,
	/** As far as the object itself says. */
	CustomGainSignificance = 9,
	ParticleTickSignificance = 10,
	TrainSignificance = 11,
	PipelineSignificance = 12,
	MAX = 13
};

/** From how far away a type gains significance. */
struct FGainSignificanceData
{
	EQPSignificanceType SignificanceType;
	int32 Distance;
};

/**
 * Tells the objects of a world when players come near and when they leave: whoever has IQPSignificanceInterface.
 *
 * There are three ways in. Objects that never move register as static ones, by the hundred thousand. Those that move are ranked each
 * time, by their type (QPSignificanceTypes.cpp). And the net index knows who is near any player of the session, not only the one at
 * this machine. Others come through UQPBlueprintFunctionLibrary. Game thread.
 */
UCLASS(Config = Engine, DefaultConfig)
class VARNHOLT_API UQPSignificanceManager : public USignificanceManagerAccelerated
{
	GENERATED_BODY()
public:
	UQPSignificanceManager();

	/** Off: nothing is ranked, and whoever comes is significant for good. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsEnabled = true;

	void Update(TArrayView<const FTransform> viewpoints) override;

	// Objects that move.

	void RegisterSignificanceObject(UObject* object, EQPSignificanceType type);
	/** The type that gains from about so far away; that with a range of its own for an object that has one. */
	static FGainSignificanceData GetClosestGainSignificanceData(UObject* object, float range);
	static FName GetTagFromTagEnum(EQPSignificanceType type);
	/** Effects that manage their significance are ranked as long as they are active. */
	static void OnComponentActivationChange(UParticleSystemComponent* component, bool activated);
	/** To the log. */
	void DumpSignificanceManagedObjects() const;

	// What may follow from a change (QPSignificanceTypes.cpp). Of an actor, also for its components; other objects stay as they are.

	static void SetObjectTickRate(UObject* object, float interval);
	static void SetObjectTicks(UObject* object, bool ticks);
	static void SetObjectLOD(const FManagedObjectInfo* managed, int32 level);

	// The net index (QPNetSignificance.cpp).

	void AddObjectToSignificanceOctTree(UObject* object);
	/** Silently: no loss is told. */
	void RemoveObjectFromSignificanceOctTree(UObject* object);

	// What static objects are like, and what they hear.

	float GetSignificanceRange(UObject* object) const override;
	FVector GetObjectLocation(UObject* object) const override;
	bool GetIsTickManaged(UObject* object) const override;
	int32 GetNumTickLevels(UObject* object) const override;
	float GetTickExponent(UObject* object) const override;
	void SetIsSignificance(UObject* object, bool significant) override;
	void OnSignificanceLoss(UObject* object, EPostSignificanceType type) override;
	void OnSignificanceGain(UObject* object, EPostSignificanceType type) override;
	void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) override;

private:
	struct FPlayerPlace
	{
		TWeakObjectPtr<APawn> Pawn;
		FVector Location;
	};

	void UpdateNetSignificance();
	FBox GetNetBounds(UObject* object) const;

	/** Whether the object is near any player. */
	TMap<TWeakObjectPtr<UObject>, bool> mServerSideElements;
	/** Where players were when the index was last asked. */
	TArray<FPlayerPlace> mPlayerPlaces;
};
