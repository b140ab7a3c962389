#pragma once

#include "Equipment/QPEquipment.h"
#include "QPGasMask.generated.h"

class UQPDamageType;

USTRUCT()
struct VARNHOLT_API FQPGasMaskItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float FilterCountdown = 0.f;
};

/** Absorbs all damage of some types as long as its wearer has filters. The damage uses up the filters. */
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

	UFUNCTION(BlueprintPure)
	bool IsInGasCloud() const;
	/** Damage that the current filter can still absorb. */
	UFUNCTION(BlueprintPure)
	float GetFilterCountdown() const { return mFilterCountdown; }

	/** Shows or hides the effect on the wearer's screen. */
	UFUNCTION(BlueprintImplementableEvent)
	void EnablePostProcessing(bool enabled);

private:
	void UseUpFilter();
	void SetPostProcessEnabled(bool enabled);
	UFUNCTION()
	void PostProcessEnabled_OnRep();

	/** Subclasses are not included. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPDamageType>> mDamageTypesToProtectAgainst;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mFilterDuration = 240.f;
	UPROPERTY(SaveGame, Replicated, BlueprintReadOnly)
	float mFilterCountdown = 0.f;
	UPROPERTY(ReplicatedUsing = PostProcessEnabled_OnRep)
	bool mPostProcessEnabled = false;
	/** Seconds until the effect on the wearer's screen is hidden. */
	float mPostProcessTimeLeft = 0.f;
	/** Damage that was absorbed since the last frame. */
	float mAbsorbedDamage = 0.f;
	bool mIsProtecting = false;
};
