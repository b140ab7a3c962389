#pragma once

#include "SignificanceManagerAccelerated.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPSignificanceManager.generated.h"

class APawn;
class UParticleSystemComponent;

/** Types of objects, which differ in how their significance is measured. The manager uses the names of these types as tags. */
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
	/** Uses the range that the object returns in GetSignificanceRange(). */
	CustomGainSignificance = 9,
	ParticleTickSignificance = 10,
	TrainSignificance = 11,
	PipelineSignificance = 12,
	MAX = 13
};

/** Distance at which objects of a type gain significance. */
struct FGainSignificanceData
{
	EQPSignificanceType SignificanceType;
	int32 Distance;
};

/**
 * Notifies objects with IQPSignificanceInterface when players come near and when they leave.
 *
 * - Objects that never move are registered with their location. There may be hundreds of thousands of them.
 * - For objects that can move, the distance to the player is calculated in each update (QPSignificanceTypes.cpp).
 * - Objects in mServerSideElements are notified about all players, not only about the player at this computer.
 *
 * Other classes register objects with UQPBlueprintFunctionLibrary. Game thread only.
 */
UCLASS(Config = Engine, DefaultConfig)
class VARNHOLT_API UQPSignificanceManager : public USignificanceManagerAccelerated
{
	GENERATED_BODY()
public:
	UQPSignificanceManager();

	/** If false, no distances are measured. Objects that can move are then always significant, and all others never are. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsEnabled = true;

	void Update(TArrayView<const FTransform> viewpoints) override;

	// Objects that can move

	void RegisterSignificanceObject(UObject* object, EQPSignificanceType type);
	/** Returns the data whose Distance is closest to `range`. For objects with their own range, returns CustomGainSignificance. */
	static FGainSignificanceData GetClosestGainSignificanceData(UObject* object, float range);
	static FName GetTagFromTagEnum(EQPSignificanceType type);
	/** Called when a particle system starts or stops. Registers it while it is active, if ShouldManageSignificance() is true. */
	static void OnComponentActivationChange(UParticleSystemComponent* component, bool activated);
	/** Logs all objects that were registered with RegisterSignificanceObject. */
	void DumpSignificanceManagedObjects() const;

	// Helpers that change how often an object ticks (QPSignificanceTypes.cpp). For an actor, they include all its components.

	static void SetObjectTickRate(UObject* object, float interval);
	static void SetObjectTicks(UObject* object, bool ticks);
	static void SetObjectLOD(const FManagedObjectInfo* managed, int32 level);

	// Objects that the server notifies when any player of the session is near (QPNetSignificance.cpp)

	void AddObjectToSignificanceOctTree(UObject* object);
	/** Removes an object from mServerSideElements. Does not call LostNetSignificance. */
	void RemoveObjectFromSignificanceOctTree(UObject* object);

	// Functions that the base class calls for objects that never move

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

	/** Objects that the server checks for nearby players. The value is true if any player of the session is near. */
	TMap<TWeakObjectPtr<UObject>, bool> mServerSideElements;
	/** Locations of the players when the objects in mServerSideElements were last checked. */
	TArray<FPlayerPlace> mPlayerPlaces;
};
