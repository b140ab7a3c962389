#pragma once

#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPCreatureSubsystem.generated.h"

class AQPCreature;

/** What becomes of creatures that shall not be there any more. */
UENUM(BlueprintType)
enum class ECreatureReplaceAction : uint8
{
	NOTHING = 0,
	KILL = 1,
	DESTROY = 2
};

/** Knows the creatures of the world, and which of them may be there. Server. */
UCLASS()
class VARNHOLT_API AQPCreatureSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPCreatureSubsystem* Get(const UWorld* world);

	/** Server: whether those with too many legs stay away, and what becomes of those that are there. */
	void SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action);
	bool AreArachnidCreaturesDisabled() const { return mAreArachnidCreaturesDisabled; }
	/** From now on spawners make the second kind in the place of the first. */
	void AddCreatureClassOverride(
		TSubclassOf<AQPCreature> toReplace, TSubclassOf<AQPCreature> replacement, ECreatureReplaceAction action);
	/** The kind itself when nothing takes its place. */
	TSubclassOf<AQPCreature> GetReplacement(TSubclassOf<AQPCreature> creature) const;
	bool IsProtectedCreature(TSubclassOf<AQPCreature> creature) const;
	/** All spawners that players are near to spawn now, even what was killed today. */
	void ForceTriggerSpawnersInRange();

	/** Those that died lie here, too. */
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
