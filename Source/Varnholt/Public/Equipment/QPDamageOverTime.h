#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPDamageOverTime.generated.h"

class AActor;
class UQPDamageType;

/** A kind of damage that is repeated while an actor stays in a harmful area. The game content has a subclass for each kind. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPDamageOverTime : public UObject
{
	GENERATED_BODY()
public:
	TArray<UQPDamageType*> GetDamageTypes() const { return TArray<UQPDamageType*>(mDamageTypes); }
	/** Seconds between two damage events. */
	float GetDamageInterval() const { return mDamageInterval; }
	/** Returns true if this damage can hurt the actor. */
	bool Concerns(const AActor* actor) const;
	bool IsGas() const;
	bool IsRelevantToPeakGameplayAchievement() const { return mIsRelevantToPeakGameplayAchievement; }

private:
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	float mDamageInterval = 1.f;
	/** Only actors of these classes and their subclasses are hurt. If empty, all actors are hurt. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mActorFilter;
	/** If true, players who come into the area cause the gameplay event TopOfTheWorldEntered. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsRelevantToPeakGameplayAchievement = false;
};
