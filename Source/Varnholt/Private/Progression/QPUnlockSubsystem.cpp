#include "Progression/QPUnlockSubsystem.h"

#include "Framework/QPGameState.h"
#include "Storage/QPCentralStorageSettings.h"
#include "Net/Replication.h"
#include "Settings/QPPlayerSettings.h"

AQPUnlockSubsystem::AQPUnlockSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	mNumTotalInventorySlots = UQPPlayerSettings::Get()->mDefaultPlayerInventorySlots;
	mNumTotalArmEquipmentSlots = UQPPlayerSettings::Get()->mDefaultArmEquipmentSlots;
}

AQPUnlockSubsystem* AQPUnlockSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetUnlockSubsystem() : nullptr;
}

void AQPUnlockSubsystem::UnlockInventorySlots(int32 numSlots)
{
	UnlockSlots(numSlots, UQPPlayerSettings::Get()->mDefaultPlayerInventorySlots, mNumAdditionalInventorySlots,
		mNumTotalInventorySlots, mOnUnlockedMoreInventorySlots);
}

void AQPUnlockSubsystem::UnlockArmEquipmentSlots(int32 numSlots)
{
	UnlockSlots(numSlots, UQPPlayerSettings::Get()->mDefaultArmEquipmentSlots, mNumAdditionalArmEquipmentSlots,
		mNumTotalArmEquipmentSlots, mOnUnlockedMoreArmsSlots);
}

void AQPUnlockSubsystem::UnlockSlots(
	int32 numSlots, int32 numDefault, int32& additional, int32& total, FOnUnlockedMoreSlots& event)
{
	const int32 sum = additional + numSlots;
	if (HasAuthority() && sum >= 1 && sum != additional)
	{
		additional = sum;
		total = FMath::Max(total, numDefault + sum);
		event.Broadcast(sum);
	}
}

void AQPUnlockSubsystem::UnlockCentralStorageUploadSlots(int32 numSlots)
{
	mUnlockedCentralStorageUploadSlots += numSlots;
	mOnCentralStorageUploadSlotsUnlocked.Broadcast();
}

int32 AQPUnlockSubsystem::GetCentralStorageNumUploadSlots() const
{
	return UQPPlayerSettings::Get()->mDefaultUploadSlots + mUnlockedCentralStorageUploadSlots;
}

void AQPUnlockSubsystem::UnlockCentralStorageItemStackLimit(int32 limitIncrease)
{
	mUnlockedCentralStorageItemStackLimitIncrease += limitIncrease;
	mOnCentralStorageItemStackLimitUnlocked.Broadcast();
}

void AQPUnlockSubsystem::UnlockCentralStorageUploadSpeed(float percentageDecrease)
{
	mUnlockedCentralStorageTimeToUploadDecrease += percentageDecrease;
	mOnCentralStorageUploadSpeedUnlocked.Broadcast();
}

int32 AQPUnlockSubsystem::GetCentralStorageItemStackLimit() const
{
	return UQPCentralStorageSettings::Get()->mDefaultItemStackLimit + mUnlockedCentralStorageItemStackLimitIncrease;
}

float AQPUnlockSubsystem::GetCentralStorageTimeToUpload() const
{
	const UQPCentralStorageSettings* const settings = UQPCentralStorageSettings::Get();
	const float decrease =
		FMath::Min(settings->mMaxTimeToUploadPercentageDecrease, mUnlockedCentralStorageTimeToUploadDecrease) * 0.01f;
	return settings->mDefaultTimeToUpload * (1.f - decrease);
}

void AQPUnlockSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPUnlockSubsystem, mNumTotalInventorySlots);
	DOREPLIFETIME(AQPUnlockSubsystem, mNumTotalArmEquipmentSlots);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBuildingOverclockUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBuildingProductionBoostUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedCentralStorageTimeToUploadDecrease);
}
