#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Metrovane.h"
#include "Progression/QPSchematicManager.h"
#include "VarnholtLog.h"

// Milestones: players deliver the parts for one milestone at a time, and the ship takes the parts away

// Payments

static FItemAmount* FindItem(TArray<FItemAmount>& items, const TSubclassOf<UQPItemDescriptor>& itemClass)
{
	return items.FindByPredicate([&itemClass](const FItemAmount& item) { return item.ItemClass == itemClass; });
}

const FSchematicCost* AQPSchematicManager::FindSchematicPayOff(TSubclassOf<UQPSchematic> schematic) const
{
	return mPaidOffSchematic.FindByPredicate(
		[&schematic](const FSchematicCost& payment) { return schematic && payment.Schematic == schematic; });
}

void AQPSchematicManager::RemoveSchematicPayOff(TSubclassOf<UQPSchematic> schematic)
{
	mPaidOffSchematic.RemoveAllSwap([&schematic](const FSchematicCost& payment) { return payment.Schematic == schematic; });
}

bool AQPSchematicManager::PayOffOnSchematic(TSubclassOf<UQPSchematic> schematic, TArray<FItemAmount> amount)
{
	if (!schematic)
	{
		UE_LOG(LogGame, Warning, TEXT("PayOffOnSchematic failed, schematic was null."));
		return false;
	}
	if (!HasAuthority())
	{
		return false;
	}
	if (FSchematicCost* const payment = const_cast<FSchematicCost*>(FindSchematicPayOff(schematic)))
	{
		if (amount.IsEmpty())
		{
			return false;
		}
		for (const FItemAmount& item : amount)
		{
			if (FItemAmount* const paid = FindItem(payment->ItemCost, item.ItemClass))
			{
				paid->Amount += item.Amount;
			}
			else
			{
				payment->ItemCost.Add(item);
			}
		}
	}
	else
	{
		mPaidOffSchematic.Add({schematic, amount});
	}
	PaidOffOnSchematicDelegate.Broadcast(this);
	return true;
}

TArray<FItemAmount> AQPSchematicManager::GetPaidOffCostFor(TSubclassOf<UQPSchematic> schematic) const
{
	UE_CLOG(!schematic, LogGame, Warning, TEXT("GetPaidOffCostFor failed, schematic was null."));
	const FSchematicCost* const payment = FindSchematicPayOff(schematic);
	return payment ? payment->ItemCost : TArray<FItemAmount>();
}

TArray<FItemAmount> AQPSchematicManager::GetRemainingCostFor(TSubclassOf<UQPSchematic> schematic) const
{
	if (!schematic)
	{
		UE_LOG(LogGame, Warning, TEXT("GetRemainingCostFor failed, schematic was null."));
		return {};
	}
	TArray<FItemAmount> remaining = UQPSchematic::GetCost(schematic);
	for (const FItemAmount& paid : GetPaidOffCostFor(schematic))
	{
		if (FItemAmount* const item = FindItem(remaining, paid.ItemClass))
		{
			item->Amount -= paid.Amount;
		}
	}
	return remaining;
}

bool AQPSchematicManager::IsSchematicPaidOff(TSubclassOf<UQPSchematic> schematic) const
{
	if (!schematic)
	{
		UE_LOG(LogGame, Warning, TEXT("IsSchematicPaidOff failed, schematic was null."));
		return false;
	}
	return !GetRemainingCostFor(schematic).ContainsByPredicate([](const FItemAmount& item) { return item.Amount >= 1; });
}

void AQPSchematicManager::OnRep_PaidOffOnSchematic()
{
	PaidOffOnSchematicDelegate.Broadcast(this);
}

// Active schematic

bool AQPSchematicManager::CanSetAsActiveSchematic(TSubclassOf<UQPSchematic> inSchematic) const
{
	return inSchematic != mActiveSchematic && !IsOwned(inSchematic) &&
		   (!inSchematic || UQPSchematic::GetTechTier(inSchematic) <= mMaxAllowedTechTier);
}

bool AQPSchematicManager::SetActiveSchematic(TSubclassOf<UQPSchematic> newActiveSchematic)
{
	if (!HasAuthority() || !CanSetAsActiveSchematic(newActiveSchematic))
	{
		return false;
	}
	mActiveSchematic = newActiveSchematic;
	OnRep_ActiveSchematic();
	return true;
}

void AQPSchematicManager::ClearActiveSchematic()
{
	mActiveSchematic = nullptr;
	OnRep_ActiveSchematic();
}

void AQPSchematicManager::OnRep_ActiveSchematic()
{
	if (mActiveSchematic)
	{
		mLastActiveSchematic = mActiveSchematic;
	}
	mOnActiveSchematicChanged.Broadcast(mActiveSchematic);
}

void AQPSchematicManager::SubmitMilestoneTelemetry(TSubclassOf<UQPSchematic> activeSchematic)
{
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateString(TEXT("milestone"), activeSchematic ? activeSchematic->GetName() : FString(TEXT("NULL")));
		telemetry->SetStateInteger(TEXT("milestone_tier"), activeSchematic ? UQPSchematic::GetTechTier(activeSchematic) : -1);
	}
}

// Ship of the trading post

void AQPSchematicManager::LaunchShip(AQPCharacterPlayer* accessInstigator)
{
	const AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(GetWorld()) : nullptr;
	const TSubclassOf<UQPSchematic> milestone = mActiveSchematic;
	if (gameState && milestone && IsSchematicPaidOff(milestone) && CanGive(milestone, accessInstigator))
	{
		mShipLandTimeStamp = gameState->GetServerWorldTimeSeconds() + UQPSchematic::GetTimeToComplete(milestone);
		GiveAccessToSchematic(milestone, accessInstigator);
	}
}

bool AQPSchematicManager::IsShipAtTradingPost() const
{
	return mShipLandTimeStamp < 0. || GetTimeUntilShipReturn() <= 0.f;
}

float AQPSchematicManager::GetTimeUntilShipReturn() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState ? float(mShipLandTimeStamp - gameState->GetServerWorldTimeSeconds()) : -1.f;
}

void AQPSchematicManager::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (HasAuthority())
	{
		const bool isShipHere = IsShipAtTradingPost();
		if (isShipHere && !mWasShipAtTradingPost)
		{
			Multicast_OnShipReturned();
		}
		mWasShipAtTradingPost = isShipHere;
	}
}

void AQPSchematicManager::Multicast_OnShipReturned_Implementation()
{
	OnShipReturned();
}

void AQPSchematicManager::PreSaveGame_Implementation(int32, int32)
{
	mShipLandTimeStampSave = IsShipAtTradingPost() ? -1.f : GetTimeUntilShipReturn();
}

void AQPSchematicManager::RestoreShip()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	const double now = gameState ? gameState->GetServerWorldTimeSeconds() : 0.;
	mShipLandTimeStamp = mShipLandTimeStampSave < 0.f ? -1. : now + mShipLandTimeStampSave;
	mWasShipAtTradingPost = IsShipAtTradingPost();
}
