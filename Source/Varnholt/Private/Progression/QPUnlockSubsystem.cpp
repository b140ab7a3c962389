#include "Progression/QPUnlockSubsystem.h"

#include "Framework/QPGameState.h"
#include "Items/QPCentralStorageSettings.h"
#include "Net/Replication.h"

AQPUnlockSubsystem::AQPUnlockSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

AQPUnlockSubsystem* AQPUnlockSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetUnlockSubsystem() : nullptr;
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
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedCentralStorageTimeToUploadDecrease);
}
