#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Saving/QPSaveInterface.h"
#include "QPSporeFlower.generated.h"

/** A plant that opens when somebody comes near, and that dies of whatever breaks rocks. */
UCLASS()
class VARNHOLT_API AQPSporeFlower : public AQPStaticReplicatedActor, public IQPSignificanceInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float TakeDamage(float damage, const FDamageEvent& damageEvent, AController* instigator, AActor* damageCauser) override;
	bool ShouldSave_Implementation() const override { return true; }
	float GetSignificanceRange() override { return mSignificanceRange; }

	UFUNCTION(BlueprintPure)
	bool ActorShouldTriggerFlower(const AActor* actor) const;
	/** It begins to wither. On all machines. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnDied();

private:
	void Die();
	UFUNCTION()
	void OnRep_IsDying() { OnDied(); }

	/** Who makes it open. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mTriggerActorClasses;
	/** Those that are near, for content. */
	UPROPERTY(BlueprintReadWrite)
	TArray<TObjectPtr<AActor>> mTriggerActors;
	/** Seconds from the blow to the end. */
	UPROPERTY(EditDefaultsOnly)
	float mDeathTime = 10.f;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsDying)
	bool mIsDying = false;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 8000.f;
};
