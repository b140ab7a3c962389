#include "Storage/QPCentralStorageContainer.h"

#include "Async/Async.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Storage/QPCentralStorageSettings.h"
#include "Storage/QPCentralStorageSubsystem.h"

void AQPCentralStorageContainer::BeginPlay()
{
	Super::BeginPlay();
	// A container in a blueprint designer does not upload anything.
	if (!HasAuthority() || GetBlueprintDesigner())
	{
		return;
	}
	mTimeToUpload = UQPCentralStorageSettings::Get()->mDefaultTimeToUpload;
	mCentralStorageSubsystem = AQPCentralStorageSubsystem::Get(GetWorld());
	check(mCentralStorageSubsystem);
	mCentralStorageSubsystem->AddCentralStorage(this);
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->mOnCentralStorageUploadSpeedUnlocked.AddUniqueDynamic(this, &AQPCentralStorageContainer::UpdateTimeToUpload);
	}
	UpdateTimeToUpload();
	AddAsRepresentation();
}

void AQPCentralStorageContainer::EndPlay(const EEndPlayReason::Type reason)
{
	if (mCentralStorageSubsystem)
	{
		mCentralStorageSubsystem->RemoveCentralStorage(this);
	}
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPCentralStorageContainer::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	mUploadTimer = FMath::Min(mTimeToUpload, mUploadTimer);
}

void AQPCentralStorageContainer::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	if (mCentralStorageSubsystem &&
		mCentralStorageSubsystem->TickUploadTimer(mUploadTimer, mTimeToUpload, dt, *GetStorageInventory()))
	{
		AsyncTask(ENamedThreads::GameThread,
			[self = TWeakObjectPtr<AQPCentralStorageContainer>(this)]
			{
				if (AQPCentralStorageContainer* const container = self.Get())
				{
					container->TryUploadItem();
				}
			});
	}
}

void AQPCentralStorageContainer::TryUploadItem()
{
	// Checks the timer again, because Factory_Tick may have queued this call several times before it runs on the game thread.
	if (mUploadTimer >= mTimeToUpload)
	{
		mCentralStorageSubsystem->UploadNextItem(mUploadTimer, mTimeToUpload, *GetStorageInventory());
	}
}

void AQPCentralStorageContainer::UpdateTimeToUpload()
{
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		mTimeToUpload = unlocks->GetCentralStorageTimeToUpload();
	}
}

bool AQPCentralStorageContainer::IsUploadInventoryEmpty() const
{
	return GetStorageInventory()->IsEmpty();
}

bool AQPCentralStorageContainer::IsUploadingToCentralStorage() const
{
	return mUploadTimer != AQPCentralStorageSubsystem::NotUploading;
}

float AQPCentralStorageContainer::GetCentralStorageUploadProgress() const
{
	return FMath::IsNearlyZero(mTimeToUpload) ? float(mUploadTimer >= mTimeToUpload) : mUploadTimer / mTimeToUpload;
}

void AQPCentralStorageContainer::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCentralStorageContainer, mUploadTimer);
	DOREPLIFETIME(AQPCentralStorageContainer, mTimeToUpload);
}
