#include "Player/QPHotbarShortcut.h"
#include "BuildGun/QPBuildGun.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/NetDriver.h"
#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Replication.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "VarnholtLog.h"

UQPPlayerHotbar* UQPHotbarShortcut::GetHotbar() const
{
	return Cast<UQPPlayerHotbar>(GetOuter());
}

UWorld* UQPHotbarShortcut::GetWorld() const
{
	const UQPPlayerHotbar* const hotbar = GetHotbar();
	return hotbar ? hotbar->GetWorld() : nullptr;
}

int32 UQPHotbarShortcut::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	UQPPlayerHotbar* const hotbar = GetHotbar();
	return hotbar ? hotbar->GetFunctionCallspace(function, stack) : int32(FunctionCallspace::Local);
}

bool UQPHotbarShortcut::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	AQPPlayerState* const player = GetHotbar() ? GetHotbar()->GetOuterAQPPlayerState() : nullptr;
	UNetDriver* const driver = player ? player->GetNetDriver() : nullptr;
	if (driver)
	{
		driver->ProcessRemoteFunction(player, function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}

void UQPHotbarShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPHotbarShortcut, mShortcutIndex, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(UQPHotbarShortcut, mShortcutJustBound, COND_OwnerOnly);
}

void UQPHotbarShortcut::Internal_TryInitializeShortcut()
{
	if (!Exchange(mIsInitialized, true))
	{
		InitializeShortcut();
	}
}

void UQPHotbarShortcut::Internal_ConditionalDestroyShortcut()
{
	if (Exchange(mIsInitialized, false))
	{
		DestroyShortcut();
	}
}

void UQPHotbarShortcut::InitializeShortcut_Implementation()
{
	checkf(GetWorld(), TEXT("InitializeShortcut called without valid UWorld"));
	TryInitializeWithGameState();
}

void UQPHotbarShortcut::DestroyShortcut_Implementation()
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->mOnClientSubsystemsValid.RemoveAll(this);
	}
}

void UQPHotbarShortcut::TryInitializeWithGameState()
{
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!gameState)
	{
		return;
	}
	mIsHookedToGameState = true;
	if (gameState->AreClientSubsystemsValid())
	{
		OnClientSubsystemsValid();
	}
	else
	{
		gameState->mOnClientSubsystemsValid.AddUObject(this, &UQPHotbarShortcut::OnClientSubsystemsValid);
	}
}

void UQPHotbarShortcut::Execute_Implementation(AQPPlayerController*)
{
	UE_LOG(LogGame, Warning, TEXT("There is nothing yet that could do what the shortcut '%s' stands for."), *DescribeShortcut());
}

void UQPHotbarShortcut::UpdateActiveShortcut(AQPPlayerController* owner)
{
	if (!mIsHookedToGameState)
	{
		TryInitializeWithGameState();
	}
	const bool isActive = IsActive(owner);
	if (isActive != mCachedIsActive)
	{
		mCachedIsActive = isActive;
		mOnActiveStatusChanged.Broadcast(this);
	}
	DeliverBoundEvent();
}

void UQPHotbarShortcut::SetShortcutJustBound()
{
	++mShortcutJustBound;
	DeliverBoundEvent();
}

void UQPHotbarShortcut::DeliverBoundEvent()
{
	if (mShortcutJustBound != mLastBindingTold && mOnShortcutBound.IsBound())
	{
		mLastBindingTold = mShortcutJustBound;
		mOnShortcutBound.Broadcast(this);
	}
}

void UQPHotbarShortcut::NotifyShortcutChanged()
{
	if (UQPPlayerHotbar* const hotbar = GetHotbar())
	{
		hotbar->OnShortcutChanged(this);
		DeliverBoundEvent();
	}
}

void UQPHotbarShortcut::NotifyShortcutSet(bool silent)
{
	NotifyShortcutChanged();
	if (!silent)
	{
		SetShortcutJustBound();
	}
}

AQPCharacterPlayer* UQPHotbarShortcut::GetValidPlayerCharacter(const AQPPlayerController* owner)
{
	AQPCharacterPlayer* const character = IsValid(owner) ? Cast<AQPCharacterPlayer>(owner->GetControlledCharacter()) : nullptr;
	return character && character->IsAliveAndWell() ? character : nullptr;
}

void UQPUnlockedShortcut::OnClientSubsystemsValid()
{
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->mOnRecipeAvailable.AddUniqueDynamic(this, &UQPUnlockedShortcut::OnRecipeUnlocked);
		NotifyShortcutChanged();
	}
}

void UQPUnlockedShortcut::DestroyShortcut_Implementation()
{
	Super::DestroyShortcut_Implementation();
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->mOnRecipeAvailable.RemoveAll(this);
	}
}

void UQPUnlockedShortcut::OnRecipeUnlocked(TSubclassOf<UQPRecipe> recipeClass)
{
	if (recipeClass == GetUnlockingRecipe())
	{
		NotifyShortcutChanged();
	}
}

void UQPRecipeShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPRecipeShortcut, mRecipeToActivate, COND_OwnerOnly);
}

void UQPRecipeShortcut::SetRecipe(TSubclassOf<UQPRecipe> recipe, bool silent)
{
	mRecipeToActivate = recipe;
	NotifyShortcutSet(silent);
}

FString UQPRecipeShortcut::DescribeShortcut_Implementation() const
{
	return FString::Printf(TEXT("Recipe '%s'"), *GetPathNameSafe(mRecipeToActivate));
}

bool UQPRecipeShortcut::IsSame_Implementation(const UQPHotbarShortcut* shortcut) const
{
	const UQPRecipeShortcut* const other = Cast<UQPRecipeShortcut>(shortcut);
	return other && other->mRecipeToActivate == mRecipeToActivate && Super::IsSame_Implementation(shortcut);
}

UTexture2D* UQPRecipeShortcut::GetDisplayImage_Implementation() const
{
	const TArray<FItemAmount> products = mRecipeToActivate ? UQPRecipe::GetProducts(mRecipeToActivate) : TArray<FItemAmount>();
	return products.IsEmpty() ? nullptr : UQPItemDescriptor::GetSmallIcon(products[0].ItemClass);
}

bool UQPRecipeShortcut::IsValidShortcut_Implementation(AQPPlayerController* owner) const
{
	const AQPRecipeManager* const recipes = IsValid(owner) ? AQPRecipeManager::Get(GetWorld()) : nullptr;
	return recipes && recipes->IsRecipeAvailable(mRecipeToActivate);
}

bool UQPRecipeShortcut::IsActive_Implementation(AQPPlayerController* owner) const
{
	const AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner);
	return character && character->IsBuildGunEquipped() && character->GetBuildGun()->CompareActiveRecipeTo(mRecipeToActivate);
}

void UQPRecipeShortcut::Execute_Implementation(AQPPlayerController* owner)
{
	if (AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner))
	{
		character->HotKeyRecipe(mRecipeToActivate);
	}
}

void UQPEmoteShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPEmoteShortcut, mEmoteToActivate, COND_OwnerOnly);
}

void UQPEmoteShortcut::SetEmote(TSubclassOf<UQPEmote> emote, bool silent)
{
	mEmoteToActivate = emote;
	NotifyShortcutSet(silent);
}

FString UQPEmoteShortcut::DescribeShortcut_Implementation() const
{
	return FString::Printf(TEXT("Emote '%s'"), *GetPathNameSafe(mEmoteToActivate));
}

bool UQPEmoteShortcut::IsSame_Implementation(const UQPHotbarShortcut* shortcut) const
{
	const UQPEmoteShortcut* const other = Cast<UQPEmoteShortcut>(shortcut);
	return other && other->mEmoteToActivate == mEmoteToActivate && Super::IsSame_Implementation(shortcut);
}

UTexture2D* UQPEmoteShortcut::GetDisplayImage_Implementation() const
{
	return mEmoteToActivate ? UQPEmote::GetEmoteIcon(mEmoteToActivate) : nullptr;
}

bool UQPEmoteShortcut::IsValidShortcut_Implementation(AQPPlayerController* owner) const
{
	return mEmoteToActivate != nullptr;
}

void UQPEmoteShortcut::Execute_Implementation(AQPPlayerController* owner)
{
	if (AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner))
	{
		character->PlayEmote(mEmoteToActivate);
	}
}
