#include "Progression/QPSchematicManager.h"

#include "Character/QPCharacterPlayer.h"
#include "DJSONObject.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Metrovane.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlock.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPSchematicManager::AQPSchematicManager()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 0.1f;
}

AQPSchematicManager* AQPSchematicManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetSchematicManager() : nullptr;
}

AQPSchematicManager* AQPSchematicManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetSchematicManager() : nullptr;
}

void AQPSchematicManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSchematicManager, mPurchasedSchematics);
	DOREPLIFETIME(AQPSchematicManager, mPaidOffSchematic);
	DOREPLIFETIME(AQPSchematicManager, mActiveSchematic);
	DOREPLIFETIME(AQPSchematicManager, mShipLandTimeStamp);
}

void AQPSchematicManager::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	PopulateSchematicsLists();
	if (!mHasTechTierLimit)
	{
		mMaxAllowedTechTier = FindHighestAvailableTechTier();
	}
	else if (mMaxAllowedTechTier < 1)
	{
		constexpr int32 Usual = 3;
		mMaxAllowedTechTier = Usual;
	}
}

void AQPSchematicManager::BeginPlay()
{
	Super::BeginPlay();
	AQPUnlockSubsystem* const unlocks = HasAuthority() ? AQPUnlockSubsystem::Get(GetWorld()) : nullptr;
	if (HasAuthority())
	{
		const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
		const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
		if (gameMode && (gameMode->ShouldSkipOnboarding() || (intro && intro->GetIsTutorialCompleted())))
		{
			TArray<TSubclassOf<UQPSchematic>> upgrades;
			GetAllSchematicsOfType(ESchematicType::EST_Tutorial, upgrades);
			for (const TSubclassOf<UQPSchematic>& upgrade : upgrades)
			{
				if (!IsOwned(upgrade))
				{
					mPurchasedSchematics.Add(upgrade);
				}
			}
		}
	}
	if (unlocks)
	{
		// After loading, applies the rewards of all owned schematics again. Copies the list, because a reward may add schematics.
		const TArray<TSubclassOf<UQPSchematic>> purchased = mPurchasedSchematics;
		for (const TSubclassOf<UQPSchematic>& schematic : purchased)
		{
			const bool isDue = schematic && CanGiveAccessToSchematic(schematic);
			for (UQPUnlock* const unlock : isDue ? UQPSchematic::GetUnlocks(schematic) : TArray<UQPUnlock*>())
			{
				if (unlock)
				{
					unlock->Apply(unlocks);
				}
			}
		}
		unlocks->RestoreLoadedAmounts();
	}
	mOnActiveSchematicChanged.AddUniqueDynamic(this, &AQPSchematicManager::SubmitMilestoneTelemetry);
	SubmitMilestoneTelemetry(mActiveSchematic);
}

void AQPSchematicManager::EndPlay(const EEndPlayReason::Type reason)
{
	SubmitMilestoneTelemetry(mActiveSchematic);
	Super::EndPlay(reason);
}

void AQPSchematicManager::PostLoadGame_Implementation(int32, int32)
{
	WarnOfLoadedNulls(
		mPurchasedSchematics.RemoveAllSwap([](const auto& schematic) { return !schematic; }), TEXT("mPurchasedSchematics"));
	mNumIndexed = 0;
	mPaidOffSchematic.RemoveAllSwap([](const FSchematicCost& payment) { return !payment.Schematic; });
	RestoreShip();
}

void AQPSchematicManager::OnRep_PurchasedSchematic(const TArray<TSubclassOf<UQPSchematic>>& lastPurchasedSchematics)
{
	mNumIndexed = 0;
	const TSet<TSubclassOf<UQPSchematic>> known(lastPurchasedSchematics);
	const TArray<TSubclassOf<UQPSchematic>> purchased = mPurchasedSchematics;
	for (const TSubclassOf<UQPSchematic>& schematic : purchased)
	{
		if (!known.Contains(schematic))
		{
			PurchasedSchematicDelegate.Broadcast(schematic);
			PurchasedSchematicInstigatorDelegate.Broadcast(schematic, nullptr);
		}
	}
}

// Access to schematics

bool AQPSchematicManager::IsOwned(TSubclassOf<UQPSchematic> schematic) const
{
	if (mNumIndexed == 0 || mNumIndexed > mPurchasedSchematics.Num())
	{
		mOwnedIndex.Empty();
		mNumIndexed = 0;
	}
	for (; mNumIndexed < mPurchasedSchematics.Num(); ++mNumIndexed)
	{
		mOwnedIndex.Add(mPurchasedSchematics[mNumIndexed]);
	}
	return mOwnedIndex.Contains(schematic);
}

bool AQPSchematicManager::CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> schematic) const
{
	return UQPSchematic::CanGiveAccessToSchematic(schematic, GetWorld());
}

bool AQPSchematicManager::CanGive(TSubclassOf<UQPSchematic> schematicClass, const AQPCharacterPlayer* accessInstigator) const
{
	if (!schematicClass || IsOwned(schematicClass) || UQPSchematic::GetTechTier(schematicClass) > mMaxAllowedTechTier)
	{
		return false;
	}
	if (UQPSchematic::GetIsPlayerSpecific(schematicClass))
	{
		const AQPPlayerState* const player = accessInstigator ? accessInstigator->GetPlayerState<AQPPlayerState>() : nullptr;
		if (!player || player->IsPlayerSpecificSchematicPurchased(schematicClass))
		{
			return false;
		}
	}
	return CanGiveAccessToSchematic(schematicClass);
}

void AQPSchematicManager::GiveAccessToSchematic(
	TSubclassOf<UQPSchematic> schematicClass, AQPCharacterPlayer* accessInstigator, bool blockTelemetry, bool bBypassAccessChecks)
{
	GiveAccessToSchematics({schematicClass}, accessInstigator, blockTelemetry, bBypassAccessChecks);
}

void AQPSchematicManager::GiveAccessToSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematicClasses,
	AQPCharacterPlayer* accessInstigator, bool blockTelemetry, bool bBypassAccessChecks)
{
	if (!HasAuthority())
	{
		return;
	}
	AQPPlayerState* const player = accessInstigator ? accessInstigator->GetPlayerState<AQPPlayerState>() : nullptr;
	TArray<TSubclassOf<UQPSchematic>> given;
	for (const TSubclassOf<UQPSchematic> schematic : schematicClasses)
	{
		const bool isPlayerSpecific = UQPSchematic::GetIsPlayerSpecific(schematic);
		if (IsOwned(schematic))
		{
			UE_LOG(LogGame, Warning,
				TEXT("GiveAccessToSchematic() tried to unlock a schematicClass '%s' that was already unlocked."),
				*schematic->GetFullName());
			continue;
		}
		if (isPlayerSpecific && !player)
		{
			UE_LOG(LogGame, Warning,
				TEXT("GiveAccessToSchematic() tried to unlock a schematicClass '%s' that is player specific and requires an "
					 "instigator without providing one."),
				*schematic->GetFullName());
			continue;
		}
		if (isPlayerSpecific && player->IsPlayerSpecificSchematicPurchased(schematic))
		{
			UE_LOG(LogGame, Warning,
				TEXT(
					"GiveAccessToSchematic() tried to unlock a schematicClass '%s' that is already unlocked for instigator '%s'"),
				*schematic->GetFullName(), *accessInstigator->GetFullName());
			continue;
		}
		const bool isAllowed = schematic && (bBypassAccessChecks || CanGiveAccessToSchematic(schematic));
		if (!isAllowed || UQPSchematic::GetTechTier(schematic) > mMaxAllowedTechTier)
		{
			continue;
		}

		if (schematic == mActiveSchematic)
		{
			ClearActiveSchematic();
		}
		RemoveSchematicPayOff(schematic);
		if (!UQPSchematic::IsRepeatPurchasesAllowed(schematic))
		{
			if (isPlayerSpecific)
			{
				player->GiveAccessToPlayerSpecificSchematic(schematic);
			}
			else
			{
				mPurchasedSchematics.Add(schematic);
			}
		}
		PurchasedSchematicInstigatorDelegate.Broadcast(schematic, accessInstigator);
		PurchasedSchematicDelegate.Broadcast(schematic);

		TryUnlockNewSchematicsOfType(
			TEXT("QP.GameRules.UnlockInstantAltRecipes"), mUnlockAlternatesTimerHandle, ESchematicType::EST_Alternate);
		TryUnlockNewSchematicsOfType(TEXT("QP.GameRules.UnlockAllResourceSinkSchematics"), mUnlockSinkSchematicsTimerHandle,
			ESchematicType::EST_ResourceSink);
		if (!blockTelemetry)
		{
			SubmitUnlockSchematicTelemetry(schematic);
		}
		given.Add(schematic);
	}
	PurchasedSchematicsInstigatorDelegate.Broadcast(given, accessInstigator);
}

void AQPSchematicManager::TryUnlockNewSchematicsOfType(const TCHAR* gameRule, FTimerHandle& timer, ESchematicType type)
{
	const UQPAdvancedGameSettings* const rules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (rules && rules->GetBoolOptionValue(gameRule) && !GetWorldTimerManager().IsTimerActive(timer))
	{
		timer = GetWorldTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(this, &AQPSchematicManager::Internal_TryUnlockNewSchematicsOfType, type));
	}
}

void AQPSchematicManager::Internal_TryUnlockNewSchematicsOfType(ESchematicType type)
{
	UnlockAllSchematicsOfType(type, true);
}

void AQPSchematicManager::UnlockAllSchematicsOfType(ESchematicType type, bool onlyWithDependenciesMet)
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	for (const TSubclassOf<UQPSchematic>& schematic : mAllSchematics)
	{
		// Leaves out schematics that can be purchased repeatedly. Players never own them, so each call would unlock their rewards again.
		const bool isWanted = UQPSchematic::GetType(schematic) == type && !UQPSchematic::GetIsPlayerSpecific(schematic) &&
							  !IsOwned(schematic) && !UQPSchematic::IsRepeatPurchasesAllowed(schematic);
		if (isWanted && (!onlyWithDependenciesMet || UQPSchematic::AreSchematicDependenciesMet(schematic, GetWorld())))
		{
			GiveAccessToSchematic(schematic, nullptr, true);
		}
	}
}

void AQPSchematicManager::UnlockSchematicsUpToTier(int32 tier)
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	for (const TSubclassOf<UQPSchematic>& schematic : mAllSchematics)
	{
		if (UQPSchematic::GetType(schematic) == ESchematicType::EST_Milestone && UQPSchematic::GetTechTier(schematic) < tier &&
			!IsOwned(schematic))
		{
			GiveAccessToSchematic(schematic, nullptr, true);
		}
	}
}

void AQPSchematicManager::ResetSchematicsOfType(ESchematicType type)
{
	const auto isOfType = [type](const TSubclassOf<UQPSchematic>& schematic) { return UQPSchematic::GetType(schematic) == type; };
	mPurchasedSchematics.RemoveAll(isOfType);
	mNumIndexed = 0;
	mPaidOffSchematic.RemoveAll([&isOfType](const FSchematicCost& payment) { return isOfType(payment.Schematic); });
	if (mActiveSchematic && isOfType(mActiveSchematic))
	{
		ClearActiveSchematic();
	}
}

void AQPSchematicManager::SubmitUnlockSchematicTelemetry(TSubclassOf<UQPSchematic> schematic) const
{
	const ESchematicType type = UQPSchematic::GetType(schematic);
	const bool isTold = type == ESchematicType::EST_Milestone || type == ESchematicType::EST_MAM;
	UMetrovane* const telemetry = isTold ? UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()) : nullptr;
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr)
	{
		const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
		event->AddStringField(TEXT("tech_type"), type == ESchematicType::EST_MAM ? TEXT("mam") : TEXT("milestone"));
		event->AddStringField(TEXT("tech_id"), schematic->GetName());
		event->AddIntegerField(TEXT("tier"), UQPSchematic::GetTechTier(schematic));
		event->AddIntegerField(TEXT("in_game_time"), gameState ? gameState->GetTotalPlayDuration() : -1);
		telemetry->SubmitJSONObject(TEXT("tech_unlock"), event);
		event->MarkAsGarbage();
	}

	USignalrySubsystem::Tell(GetGameInstance(), UQPSchematic::GetStatisticGameplayTag(schematic),
		TArray<APlayerController*>(UQPBlueprintFunctionLibrary::GetAllPlayerControllersInSession(GetWorld())));
}
