#pragma once

#include "Common/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPCreatureSubsystem.generated.h"

class AQPCreature;

/** What happens to existing creatures that are no longer allowed. */
UENUM(BlueprintType)
enum class ECreatureReplaceAction : uint8
{
	NOTHING = 0,
	KILL = 1,
	DESTROY = 2
};

/** Lists all creatures in the world, and decides which classes may spawn. Server only. */
UCLASS()
class VARNHOLT_API AQPCreatureSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPCreatureSubsystem* Get(const UWorld* world);

	/**
	 * Server: forbids or allows spider-like creatures. When they become forbidden, `action` defines what happens to existing spider-like
	 * creatures.
	 */
	void SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action);
	bool AreArachnidCreaturesDisabled() const { return mAreArachnidCreaturesDisabled; }
	/**
	 * From now on, spawners create `replacement` instead of `toReplace`. `action` defines what happens to existing creatures of the
	 * replaced class.
	 */
	void AddCreatureClassOverride(
		TSubclassOf<AQPCreature> toReplace, TSubclassOf<AQPCreature> replacement, ECreatureReplaceAction action);
	/** Returns the class that is spawned instead of `creature`. If it is not replaced, returns `creature`. */
	TSubclassOf<AQPCreature> GetReplacement(TSubclassOf<AQPCreature> creature) const;
	bool IsProtectedCreature(TSubclassOf<AQPCreature> creature) const;
	/** Makes all spawners near players spawn their creatures immediately, including creatures that were killed. */
	void ForceTriggerSpawnersInRange();
	/** Setting for creatures whose scripts give them stress. */
	UFUNCTION(BlueprintCallable)
	void SetCreatureStressEnabled(bool enabled) { mIsCreatureStressEnabled = enabled; }
	UFUNCTION(BlueprintPure)
	bool IsCreatureStressEnabled() const { return mIsCreatureStressEnabled; }

	/** All creatures in the world, including dead ones. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCreature>> mAllCreatures;
	UPROPERTY(EditDefaultsOnly)
	bool mCreaturesCanAttackEachother = false;

private:
	void Remove(TFunctionRef<bool(const AQPCreature&)> isMeant, ECreatureReplaceAction action) const;

	bool mAreArachnidCreaturesDisabled = false;
	bool mIsCreatureStressEnabled = true;
	UPROPERTY()
	TMap<TSubclassOf<AQPCreature>, TSubclassOf<AQPCreature>> mCreatureClassOverrides;
};
