#pragma once

#include "SignificanceManager.h"
#include "SignificanceManagerAccelerated.generated.h"

/**
 * A significance manager that can also manage hundreds of thousands of objects that never move. They are notified when the first player
 * comes near, and when the last one leaves.
 *
 * Location and range are only read when an object is registered. Subclasses override the functions below to describe the objects and to
 * notify them.
 */
UCLASS()
class RANKFIELD_API USignificanceManagerAccelerated : public USignificanceManager
{
	GENERATED_BODY()

public:
	USignificanceManagerAccelerated();
	~USignificanceManagerAccelerated() override;

	/** Evaluates all objects. If there are no viewpoints, as on dedicated servers, uses the pawns of all players instead. */
	void Update(TArrayView<const FTransform> viewpoints) override;

	// Properties of objects

	/** Returns the distance to a player within which the object is significant. 0 or less if it never is. */
	virtual float GetSignificanceRange(UObject* object) const { return 0.f; }
	virtual FVector GetObjectLocation(UObject* object) const { return FVector::ZeroVector; }
	/** Returns true if the object ticks less often at greater distances. */
	virtual bool GetIsTickManaged(UObject* object) const { return false; }
	/** Values below 2 disable tick levels. */
	virtual int32 GetNumTickLevels(UObject* object) const { return 0; }
	virtual float GetTickExponent(UObject* object) const { return 1.f; }

	// Notifications

	/** Called when an object is registered. `significance` is always false. */
	virtual void SetIsSignificance(UObject* object, bool significant) {}
	virtual void OnSignificanceLoss(UObject* object, EPostSignificanceType type) {}
	virtual void OnSignificanceGain(UObject* object, EPostSignificanceType type) {}
	/**
	 * Called when the tick level of the object has changed. Levels range from 0 for the greatest distance to numLevels - 1. -1 means that
	 * the object is not significant.
	 */
	virtual void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) {}

	// Significance for any player, as the server sees it. Subclasses that need this have to implement it completely.

	virtual float GetServerSignificanceNetworkRange(UObject* object) const { return 0.f; }
	virtual void OnServerSignificanceGain(UObject* object, EPostSignificanceType type) {}
	virtual void OnServerSignificanceLoss(UObject* object, EPostSignificanceType type) {}

	void RegisterStaticObject(UObject* object, FName tag, EPostSignificanceType type,
		FManagedObjectPostSignificanceFunction postSignificanceFunction = nullptr);
	/** Removes the object without notifying it that it is no longer significant. */
	void RemoveStaticObject(UObject* object);
	bool IsSignificant(const UObject* object) const;
	int32 GetNumStaticObjects() const;
	void DumpSignificanceDebugData();

private:
	TUniquePtr<class FStaticObjects> StaticObjects;
};
