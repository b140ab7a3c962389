#pragma once

#include "Equipment/QPEquipment.h"
#include "QPGasMask.generated.h"

class UQPDamageType;

/** What the item of a gas mask remembers. */
USTRUCT()
struct VARNHOLT_API FQPGasMaskItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float FilterCountdown = 0.f;
};

/** Takes all damage of some kinds upon itself, as long as its wearer has filters. Damage wears them out. */
UCLASS()
class VARNHOLT_API AQPGasMask : public AQPEquipment
{
	GENERATED_BODY()
public:
	void Tick(float dt) override;
	void UnEquip() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float AdjustDamage_Implementation(
		float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser) override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;

	/** Whether its owner stands in gas. */
	UFUNCTION(BlueprintPure)
	bool IsInGasCloud() const;
	/** The damage that the present filter still takes. */
	UFUNCTION(BlueprintPure)
	float GetFilterCountdown() const { return mFilterCountdown; }

	/** What its wearer sees while it works. */
	UFUNCTION(BlueprintImplementableEvent)
	void EnablePostProcessing(bool enabled);

private:
	void UseUpFilter();
	void SetPostProcessEnabled(bool enabled);
	UFUNCTION()
	void PostProcessEnabled_OnRep();

	/** These very classes. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPDamageType>> mDamageTypesToProtectAgainst;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mFilterDuration = 240.f;
	UPROPERTY(SaveGame, Replicated, BlueprintReadOnly)
	float mFilterCountdown = 0.f;
	UPROPERTY(ReplicatedUsing = PostProcessEnabled_OnRep)
	bool mPostProcessEnabled = false;
	/** Seconds. */
	float mPostProcessTimeLeft = 0.f;
	/** Since the last frame. */
	float mAbsorbedDamage = 0.f;
	bool mIsProtecting = false;
};
