#pragma once

#include "SignificanceManager.h"
#include "SignificanceManagerAccelerated.generated.h"

/**
 * Adds objects that never move, by the hundred thousand: they hear when somebody comes near, and when the last one leaves.
 *
 * Place and range are read once, when an object is registered. The hooks say what an object is like and pass the news on to it.
 */
UCLASS()
class RANKFIELD_API USignificanceManagerAccelerated : public USignificanceManager
{
	GENERATED_BODY()

public:
	USignificanceManagerAccelerated();
	~USignificanceManagerAccelerated() override;

	/** Without viewpoints the pawns of all players count: that is how dedicated servers call it. */
	void Update(TArrayView<const FTransform> viewpoints) override;

	// What objects are like.

	/** 0 or less: never near. */
	virtual float GetSignificanceRange(UObject* object) const { return 0.f; }
	virtual FVector GetObjectLocation(UObject* object) const { return FVector::ZeroVector; }
	/** Ticks less often from afar. */
	virtual bool GetIsTickManaged(UObject* object) const { return false; }
	/** Below 2 there is nothing to choose. */
	virtual int32 GetNumTickLevels(UObject* object) const { return 0; }
	virtual float GetTickExponent(UObject* object) const { return 1.f; }

	// What objects hear.

	/** At registration, always false. */
	virtual void SetIsSignificance(UObject* object, bool significant) {}
	virtual void OnSignificanceLoss(UObject* object, EPostSignificanceType type) {}
	virtual void OnSignificanceGain(UObject* object, EPostSignificanceType type) {}
	/** From 0, far away, to one less than the number of levels; -1 = not significant. */
	virtual void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) {}

	// Nearness to any player as the server sees it. Subclasses that want it keep it themselves.

	virtual float GetServerSignificanceNetworkRange(UObject* object) const { return 0.f; }
	virtual void OnServerSignificanceGain(UObject* object, EPostSignificanceType type) {}
	virtual void OnServerSignificanceLoss(UObject* object, EPostSignificanceType type) {}

	void RegisterStaticObject(UObject* object, FName tag, EPostSignificanceType type,
		FManagedObjectPostSignificanceFunction postSignificanceFunction = nullptr);
	/** Silently: no loss is told. */
	void RemoveStaticObject(UObject* object);
	bool IsSignificant(const UObject* object) const;
	int32 GetNumStaticObjects() const;
	void DumpSignificanceDebugData();

private:
	TUniquePtr<class FStaticObjects> StaticObjects;
};
