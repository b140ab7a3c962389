#pragma once

#include "Common/QPSaveInterface.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPSporeFlower.generated.h"

/** A plant that opens when an actor comes near. It dies from any damage that can also destroy rocks. */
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
	/** Returns true after the deadly damage, until the plant disappears. */
	bool IsDying() const { return mIsDying; }

	UFUNCTION(BlueprintPure)
	bool ActorShouldTriggerFlower(const AActor* actor) const;
	/** Called on the server when the plant begins to die, and on clients when the new state arrives. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnDied();

private:
	void Die();
	UFUNCTION()
	void OnRep_IsDying() { OnDied(); }

	/** The plant opens its blossom when an actor of one of these classes comes near. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mTriggerActorClasses;
	/** Actors near the plant. Blueprints add and remove them. */
	UPROPERTY(BlueprintReadWrite)
	TArray<TObjectPtr<AActor>> mTriggerActors;
	/** Time between the death of the plant and its removal, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mDeathTime = 10.f;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsDying)
	bool mIsDying = false;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 8000.f;
};
