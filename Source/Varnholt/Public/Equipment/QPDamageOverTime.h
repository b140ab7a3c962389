#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPDamageOverTime.generated.h"

class AActor;
class UQPDamageType;

/** A kind of damage that comes again and again, as long as somebody is in it. Content has a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPDamageOverTime : public UObject
{
	GENERATED_BODY()
public:
	TArray<UQPDamageType*> GetDamageTypes() const { return TArray<UQPDamageType*>(mDamageTypes); }
	/** Seconds from one wound to the next. */
	float GetDamageInterval() const { return mDamageInterval; }
	/** Whether it hurts such an actor. */
	bool Concerns(const AActor* actor) const;
	bool IsGas() const;

private:
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	float mDamageInterval = 1.f;
	/** Only these, and what derives from them; everybody when it is empty. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mActorFilter;
};
