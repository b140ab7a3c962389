#pragma once

#include "Components/ActorComponent.h"
#include "Templates/SubclassOf.h"
#include "QPDotReceiverComponent.generated.h"

class UQPDamageOverTime;

/** One kind of damage over time that somebody is in now. */
USTRUCT()
struct FActiveDOT
{
	GENERATED_BODY()

	UPROPERTY()
	TSubclassOf<UQPDamageOverTime> DotClass;
	/** Several clouds of one kind hurt like one. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> SourceActors;
	/** Seconds until the next wound. They go on for those who have left, so that nobody gains by going in and out. */
	float Timer = 0.f;
};

/**
 * Wounds its owner again and again, as long as that is in something harmful. Works on the server only, and ticks only then.
 *
 * Whoever is dead, or away from the game, takes no damage, but is still in it. It is not saved: what hurts finds its victims by itself.
 */
UCLASS()
class VARNHOLT_API UQPDotReceiverComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	UQPDotReceiverComponent();
	void BeginPlay() override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	/** The owner has come into it, or left it. */
	void AddSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source);
	void RemoveSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source);
	void ClearAllDOTs();

private:
	/** Somebody is there to be hurt. */
	bool CanSuffer() const;
	void Wound(const FActiveDOT& dot) const;
	void UpdateIsInGas() const;

	UPROPERTY()
	TArray<FActiveDOT> mActiveDOTs;
};
