#include "Player/QPEmote.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

UQPPlayerHotbar* AQPPlayerState::MakeHotbar()
{
	UQPPlayerHotbar* const hotbar = NewObject<UQPPlayerHotbar>(this);
	SubscribeToHotbar(hotbar);
	return hotbar;
}

void AQPPlayerState::CreateDefaultHotbars()
{
	for (int32 index = 0; index < UQPFactorySettings::Get()->mNumHotbars; ++index)
	{
		mPlayerHotbars.Add(MakeHotbar());
	}
	if (!mPlayerHotbars.IsEmpty())
	{
		for (int32 index = 0; index < mDefaultRecipeShortcuts.Num(); ++index)
		{
			mPlayerHotbars[0]->SetRecipeShortcutAtIndex(index, mDefaultRecipeShortcuts[index], true);
		}
		if (mDefaultEmoteShortcut)
		{
			mPlayerHotbars.Last()->SetEmoteAtIndex(0, mDefaultEmoteShortcut, true);
		}
	}
	OnRep_PlayerHotbars();
	ForceNetUpdate();
}

void AQPPlayerState::SubscribeToHotbar(UQPPlayerHotbar* hotbar)
{
	check(hotbar);
	AddReplicatedSubObject(hotbar);
	for (UQPHotbarShortcut* const shortcut : hotbar->GetAllShortcuts())
	{
		// Skips objects that do not belong to this player state, because a damaged save may refer to any object.
		if (shortcut && shortcut->IsIn(this))
		{
			AddReplicatedSubObject(shortcut);
		}
	}
	hotbar->mOnShortcutConstructed.AddUObject(this, &AQPPlayerState::OnShortcutConstructed);
	hotbar->mOnShortcutDestroyed.AddUObject(this, &AQPPlayerState::OnShortcutDestroyed);
}

void AQPPlayerState::UnsubscribeFromHotbar(UQPPlayerHotbar* hotbar)
{
	check(hotbar);
	RemoveReplicatedSubObject(hotbar);
	for (UQPHotbarShortcut* const shortcut : hotbar->GetAllShortcuts())
	{
		if (shortcut)
		{
			RemoveReplicatedSubObject(shortcut);
		}
	}
	hotbar->mOnShortcutConstructed.RemoveAll(this);
	hotbar->mOnShortcutDestroyed.RemoveAll(this);
	hotbar->MarkAsGarbage();
}

void AQPPlayerState::SetHotbarIndex(int32 newHotbarIndex)
{
	mCurrentHotbarIndex = newHotbarIndex;
	if (!HasAuthority())
	{
		mOwnHotbarIndex.Make(newHotbarIndex);
		WaitForAnswers();
	}
	ForceNetUpdate();
	UpdateActiveHotbarState();
}

void AQPPlayerState::OnRep_CurrentHotbarIndex()
{
	mOwnHotbarIndex.Hear(mCurrentHotbarIndex);
	UpdateActiveHotbarState();
}

void AQPPlayerState::UpdateActiveHotbarState()
{
	UQPPlayerHotbar* const active = GetActiveHotbar();
	if (mLastActivePlayerHotbar != active)
	{
		mLastActivePlayerHotbar = active;
		mOnActiveHotbarIndexChanged.Broadcast(active, mCurrentHotbarIndex);
	}
}

void AQPPlayerState::OnRep_PlayerHotbars()
{
	if (!mPlayerHotbars.Contains(nullptr))
	{
		mOnHotbarsAvailable.Broadcast();
	}
	UpdateActiveHotbarState();
}

void AQPPlayerState::MigrateHotbars()
{
	TSet<UQPPlayerHotbar*> own;
	mPlayerHotbars.RemoveAll(
		[&](const TObjectPtr<UQPPlayerHotbar>& hotbar)
		{
			const bool isOwn = hotbar && hotbar->IsIn(this) && !own.Contains(hotbar);
			own.Add(hotbar);
			return !isOwn;
		});
	while (mPlayerHotbars.Num() > UQPFactorySettings::Get()->mNumHotbars)
	{
		UnsubscribeFromHotbar(mPlayerHotbars.Pop());
	}
	mPlayerHotbars.SetNum(UQPFactorySettings::Get()->mNumHotbars);
	for (TObjectPtr<UQPPlayerHotbar>& hotbar : mPlayerHotbars)
	{
		if (hotbar)
		{
			SubscribeToHotbar(hotbar);
		}
		else
		{
			hotbar = MakeHotbar();
		}
	}
	for (int32 index = 0; index < FMath::Min(mHotbars.Num(), mPlayerHotbars.Num()); ++index)
	{
		mPlayerHotbars[index]->Internal_LoadFromLegacyData(mHotbars[index]);
	}
	mHotbars.Empty();
}

void AQPPlayerState::DumpHotbars() const
{
	UE_LOG(LogGame, Display, TEXT("Hotbar Dump for PlayerState '%s':"), *GetFullName());
	UE_LOG(LogGame, Display, TEXT("Normal Hotbars: "));
	for (int32 index = 0; index < mPlayerHotbars.Num(); ++index)
	{
		int32 slot = 0;
		const FString shortcuts = FString::JoinBy(mPlayerHotbars[index]->GetAllShortcuts(), TEXT(", "),
			[&slot](const TObjectPtr<UQPHotbarShortcut>& shortcut)
			{ return FString::Printf(TEXT("(%d) %s"), slot++, shortcut ? *shortcut->DescribeShortcut() : TEXT("Empty")); });
		UE_LOG(LogGame, Display, TEXT("Hotbar %d: %s"), index, *shortcuts);
	}
}
