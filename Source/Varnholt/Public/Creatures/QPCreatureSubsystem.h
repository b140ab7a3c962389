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

/** Lists all creatures in the world, and controls which classes are allowed. Server only. */
UCLASS()
class VARNHOLT_API AQPCreatureSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPCreatureSubsystem* Get(const UWorld* world);

	/** Server: forbids or allows spider-like creatures. When they are forbidden, the action is applied to existing ones. */
	void SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action);
	bool AreArachnidCreaturesDisabled() const { return mAreArachnidCreaturesDisabled; }
	/** Lets spawners create the replacement from now on. The action is applied to existing creatures of the replaced class. */
	void AddCreatureClassOverride(
		TSubclassOf<AQPCreature> toReplace, TSubclassOf<AQPCreature> replacement, ECreatureReplaceAction action);
	/** Returns the class itself if it is not replaced. */
	TSubclassOf<AQPCreature> GetReplacement(TSubclassOf<AQPCreature> creature) const;
	bool IsProtectedCreature(TSubclassOf<AQPCreature> creature) const;
	/** Lets all spawners near players spawn at once, including creatures that were killed. */
	void ForceTriggerSpawnersInRange();

	/** Includes dead creatures. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCreature>> mAllCreatures;
	UPROPERTY(EditDefaultsOnly)
	bool mCreaturesCanAttackEachother = false;

private:
	void Remove(TFunctionRef<bool(const AQPCreature&)> isMeant, ECreatureReplaceAction action) const;

	bool mAreArachnidCreaturesDisabled = false;
	UPROPERTY()
	TMap<TSubclassOf<AQPCreature>, TSubclassOf<AQPCreature>> mCreatureClassOverrides;
};
