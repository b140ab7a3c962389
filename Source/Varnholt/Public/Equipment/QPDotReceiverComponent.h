#pragma once

#include "Components/ActorComponent.h"
#include "Templates/SubclassOf.h"
#include "QPDotReceiverComponent.generated.h"

class UQPDamageOverTime;

/** A kind of damage over time that the owner takes at the moment. */
USTRUCT()
struct FActiveDOT
{
	GENERATED_BODY()

	UPROPERTY()
	TSubclassOf<UQPDamageOverTime> DotClass;
	/** Actors that cause this damage. Their number does not increase the damage. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> SourceActors;
	/** Seconds until the next damage. Keeps running outside the area, so that leaving and returning prevents no damage. */
	float Timer = 0.f;
};

/**
 * Damages its owner repeatedly while the owner is in a harmful area. Server only.
 *
 * Dead characters and offline players take no damage, but keep their damage sources. Nothing is saved, because areas and receivers find
 * each other again after loading.
 */
UCLASS()
class VARNHOLT_API UQPDotReceiverComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	UQPDotReceiverComponent();
	void BeginPlay() override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	/** AddSource is called when the owner enters the area of a source, and RemoveSource when the owner leaves it. */
	void AddSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source);
	void RemoveSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source);
	void ClearAllDOTs();

private:
	/** Returns false if the owner is dead, or its player has left the game. */
	bool CanSuffer() const;
	void Wound(const FActiveDOT& dot) const;
	void UpdateIsInGas() const;

	UPROPERTY()
	TArray<FActiveDOT> mActiveDOTs;
};
