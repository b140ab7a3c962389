#include "Player/QPPlayerHotbar.h"

#include "Blueprints/QPBlueprintShortcut.h"
#include "Engine/NetDriver.h"
#include "Net/Replication.h"
#include "Player/QPEmote.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPFactorySettings.h"

AQPPlayerState* UQPPlayerHotbar::GetOuterAQPPlayerState() const
{
	return Cast<AQPPlayerState>(GetOuter());
}

UWorld* UQPPlayerHotbar::GetWorld() const
{
	const AQPPlayerState* const player = GetOuterAQPPlayerState();
	return player ? player->GetWorld() : nullptr;
}

int32 UQPPlayerHotbar::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	AQPPlayerState* const player = GetOuterAQPPlayerState();
	return player ? player->GetFunctionCallspace(function, stack) : int32(FunctionCallspace::Local);
}

bool UQPPlayerHotbar::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	AQPPlayerState* const player = GetOuterAQPPlayerState();
	UNetDriver* const driver = player ? player->GetNetDriver() : nullptr;
	if (driver)
	{
		driver->ProcessRemoteFunction(player, function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}

void UQPPlayerHotbar::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION_NOTIFY(UQPPlayerHotbar, mShortcuts, COND_OwnerOnly, REPNOTIFY_Always);
}

void UQPPlayerHotbar::PostInitProperties()
{
	Super::PostInitProperties();
	if (!HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject))
	{
		mShortcuts.SetNum(UQPFactorySettings::Get()->mNumSlotsPerHotbar);
	}
}

void UQPPlayerHotbar::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mShortcuts.SetNum(UQPFactorySettings::Get()->mNumSlotsPerHotbar);
}

// Adding and removing shortcuts. All changes use these two functions.

void UQPPlayerHotbar::Internal_InitializeShortcutAtIndex(int32 index, UQPHotbarShortcut* newShortcut, bool silent)
{
	check(newShortcut);
	newShortcut->mShortcutIndex = index;
	mShortcuts[index] = newShortcut;
	mOnShortcutConstructed.Broadcast(newShortcut);
	newShortcut->Internal_TryInitializeShortcut();
	OnShortcutChanged(newShortcut);
	if (!silent)
	{
		newShortcut->SetShortcutJustBound();
	}
}

void UQPPlayerHotbar::Internal_DestroyShortcutAtIndex(int32 index, bool silent)
{
	UQPHotbarShortcut* const shortcut = mShortcuts[index];
	if (!shortcut)
	{
		return;
	}
	mShortcuts[index] = nullptr;
	mOnShortcutDestroyed.Broadcast(shortcut);
	shortcut->Internal_ConditionalDestroyShortcut();
	shortcut->MarkAsGarbage();
	mOnHotbarSlotUpdated.Broadcast(this, index);
	if (!silent)
	{
		Client_NotifyShortcutUnbound(index);
	}
}

UQPHotbarShortcut* UQPPlayerHotbar::K2_CreateShortcutAtIndex(int32 index, TSubclassOf<UQPHotbarShortcut> inClass, bool silent)
{
	check(inClass);
	if (!mShortcuts.IsValidIndex(index))
	{
		return nullptr;
	}
	if (!mShortcuts[index] || !mShortcuts[index]->IsA(inClass))
	{
		Internal_DestroyShortcutAtIndex(index, true);
		Internal_InitializeShortcutAtIndex(index, NewObject<UQPHotbarShortcut>(this, inClass), silent);
	}
	return mShortcuts[index];
}

void UQPPlayerHotbar::RemoveShortcutAtIndex(int32 index, bool silent)
{
	if (mShortcuts.IsValidIndex(index))
	{
		Internal_DestroyShortcutAtIndex(index, silent);
	}
}

template <typename ShortcutType, typename ValueType>
void UQPPlayerHotbar::SetValueAtIndex(int32 index, const TSubclassOf<ShortcutType>& type, const ValueType& value,
	ValueType (ShortcutType::*get)() const, void (ShortcutType::*set)(ValueType, bool), bool silent)
{
	// Content that sets no class has no shortcuts of this kind.
	ShortcutType* const shortcut = type ? Cast<ShortcutType>(K2_CreateShortcutAtIndex(index, type.Get(), silent)) : nullptr;
	if (!shortcut)
	{
		return;
	}
	if ((shortcut->*get)() == value)
	{
		Internal_DestroyShortcutAtIndex(index, silent);
		return;
	}
	(shortcut->*set)(value, silent);
	CollapseDuplicateShortcuts(index);
}

void UQPPlayerHotbar::SetRecipeShortcutAtIndex(int32 index, TSubclassOf<UQPRecipe> recipe, bool silent)
{
	SetValueAtIndex(index, UQPFactorySettings::Get()->mRecipeShortcutClass, recipe, &UQPRecipeShortcut::GetRecipe,
		&UQPRecipeShortcut::SetRecipe, silent);
}

void UQPPlayerHotbar::SetEmoteAtIndex(int32 index, TSubclassOf<UQPEmote> inEmote, bool silent)
{
	SetValueAtIndex(index, UQPFactorySettings::Get()->mEmoteShortcutClass, inEmote, &UQPEmoteShortcut::GetEmote,
		&UQPEmoteShortcut::SetEmote, silent);
}

void UQPPlayerHotbar::SetFactoryCustomizationShortcutAtIndex(
	int32 index, TSubclassOf<UQPCustomizationRecipe> customization, bool silent)
{
	SetValueAtIndex(index, UQPFactorySettings::Get()->mCustomizationShortcutClass, customization,
		&UQPFactoryCustomizationShortcut::GetCustomizationRecipe, &UQPFactoryCustomizationShortcut::SetCustomizationRecipe,
		silent);
}

void UQPPlayerHotbar::SetBlueprintAtIndex(int32 index, const FString& blueprintName, bool silent)
{
	SetValueAtIndex(index, UQPFactorySettings::Get()->mBlueprintShortcutClass, blueprintName,
		&UQPBlueprintShortcut::GetBlueprintName, &UQPBlueprintShortcut::SetBlueprintName, silent);
}

void UQPPlayerHotbar::CollapseDuplicateShortcuts(int32 index)
{
	const UQPHotbarShortcut* const kept = GetShortcutAtIndex(index);
	for (int32 other = 0; kept && other < mShortcuts.Num(); ++other)
	{
		if (other != index && mShortcuts[other] && mShortcuts[other]->IsSame(kept))
		{
			Internal_DestroyShortcutAtIndex(other, true);
		}
	}
}

void UQPPlayerHotbar::CopyShortcut(const UQPHotbarShortcut* source, int32 index)
{
	Internal_DestroyShortcutAtIndex(index, true);
	if (source)
	{
		UQPHotbarShortcut* const copy =
			NewObject<UQPHotbarShortcut>(this, source->GetClass(), NAME_None, RF_NoFlags, const_cast<UQPHotbarShortcut*>(source));
		copy->mShortcutJustBound = 0;
		Internal_InitializeShortcutAtIndex(index, copy, true);
	}
}

void UQPPlayerHotbar::CopyFromHotbar(const UQPPlayerHotbar* otherHotbar, int32 filterIndex)
{
	check(otherHotbar);
	for (int32 index = 0; index < FMath::Min(mShortcuts.Num(), otherHotbar->mShortcuts.Num()); ++index)
	{
		if (filterIndex == -1 || filterIndex == index)
		{
			CopyShortcut(otherHotbar->mShortcuts[index], index);
		}
	}
}

void UQPPlayerHotbar::Internal_LoadFromLegacyData(const FHotbar& legacy)
{
	for (int32 index = 0; index < FMath::Min(mShortcuts.Num(), legacy.HotbarShortcuts.Num()); ++index)
	{
		CopyShortcut(legacy.HotbarShortcuts[index], index);
	}
}

void UQPPlayerHotbar::UpdateActiveHotbar(AQPPlayerController* owner)
{
	for (UQPHotbarShortcut* const shortcut : mShortcuts)
	{
		if (shortcut)
		{
			shortcut->UpdateActiveShortcut(owner);
		}
	}
}

void UQPPlayerHotbar::OnShortcutChanged(UQPHotbarShortcut* shortcut)
{
	const int32 index = mShortcuts.Find(shortcut);
	if (index != INDEX_NONE)
	{
		mOnHotbarSlotUpdated.Broadcast(this, index);
	}
}

void UQPPlayerHotbar::Client_NotifyShortcutUnbound_Implementation(int32 shortcutIndex)
{
	mOnHotbarSlotUnbound.Broadcast(shortcutIndex);
}

void UQPPlayerHotbar::OnRep_Shortcuts()
{
	mPreviousShortcuts.SetNum(mShortcuts.Num());
	for (int32 index = 0; index < mShortcuts.Num(); ++index)
	{
		const bool wasEmpty = mPreviousShortcuts[index].IsExplicitlyNull();
		UQPHotbarShortcut* const previous = mPreviousShortcuts[index].Get(true);
		UQPHotbarShortcut* const present = mShortcuts[index];
		if (previous == present && IsValid(previous))
		{
			continue;
		}
		if (previous)
		{
			previous->Internal_ConditionalDestroyShortcut();
		}
		mPreviousShortcuts[index] = present;
		if (present)
		{
			present->Internal_TryInitializeShortcut();
		}
		if (present || !wasEmpty)
		{
			mOnHotbarSlotUpdated.Broadcast(this, index);
		}
	}
}
