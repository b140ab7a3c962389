#pragma once

#include "Framework/QPSubsystem.h"
#include "QPUnlockSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCentralStorageUnlocked);

/** Keeps what the players have unlocked. */
UCLASS()
class VARNHOLT_API AQPUnlockSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPUnlockSubsystem();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	static AQPUnlockSubsystem* Get(const UWorld* world);

	// The central storage. Each unlock adds to those before it.

	void UnlockCentralStorageItemStackLimit(int32 limitIncrease);
	/** In percent of the time without any unlock. */
	void UnlockCentralStorageUploadSpeed(float percentageDecrease);
	/** Stacks of each kind of item. */
	int32 GetCentralStorageItemStackLimit() const;
	/** Seconds for one item. */
	float GetCentralStorageTimeToUpload() const;

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageItemStackLimitUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSpeedUnlocked;

private:
	// Not saved: what was unlocked is applied again after loading.

	UPROPERTY()
	int32 mUnlockedCentralStorageItemStackLimitIncrease = 0;
	UPROPERTY(Replicated)
	float mUnlockedCentralStorageTimeToUploadDecrease = 0.f;
};
