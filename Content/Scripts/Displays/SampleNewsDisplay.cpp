#include "SampleNewsDisplay.h"

#include "Character/QPCharacterPlayer.h"
#include "CommonSessionStatics.h"
#include "Components/TextBlock.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/WorldSettings.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Map/QPMapArea.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "SampleWidgets.h"
#include "SessionDefinition.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPUserSetting.h"
#include "ThingNames.h"

void USampleNewsDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	constexpr float Step = 0.25f;
	Super::NativeTick(geometry, deltaTime);
	if (!Pause.IsOver(deltaTime, Step))
	{
		return;
	}
	for (FNews& news : News)
	{
		news.SecondsLeft -= Step;
	}
	News.RemoveAll([](const FNews& news) { return news.SecondsLeft <= 0.f; });
	SecondsSinceGain += Step;
	SecondsUntold += SecondsUntold > 0.f ? Step : 0.f;
	LookIntoPockets();
	TellGains();
	LookAtHotbar();
	LookAtRights();
	// A client that joins has not received the speed and the rules yet.
	if (const auto* const player = GetOwningPlayer<AQPPlayerController>(); player && !player->IsRespawning())
	{
		LookAtTime();
		LookAtRules();
	}
	Listen();
	if (PauseOfTroubles.IsOver(Step, 2.f))
	{
		LookForTroubles();
	}
	ShowNews();
	TellChat();
}

void USampleNewsDisplay::Tell(const APlayerController* player, const FString& news)
{
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	const UQPGameUI* const screen = hud ? hud->GetGameUI() : nullptr;
	if (USampleNewsDisplay* const display =
			screen ? Cast<USampleNewsDisplay>(screen->GetWidgetFromName(TEXT("NewsDisplay"))) : nullptr)
	{
		display->Add(news);
	}
}

void USampleNewsDisplay::Add(const FString& news)
{
	constexpr float TimeToRead = 15.f;
	News.RemoveAll([&news](const FNews& old) { return old.Text == news; });
	News.Add({news, TimeToRead});
}

void USampleNewsDisplay::ShowNews()
{
	ShowText(*this, TEXT("News"), FString::JoinBy(News, TEXT(" / "), [](const FNews& news) { return news.Text; }));
}

void USampleNewsDisplay::LookForTroubles()
{
	const TArray<FTrouble> known = Exchange(Troubles, FindTroubles(*GetWorld(), Troubles));
	const APawn* const pawn = GetOwningPlayerPawn();
	// Removes the news about solved problems, so that nobody thinks that a fuse has blown again.
	for (const FTrouble& old : known)
	{
		if (!old.ComesBack && !Troubles.ContainsByPredicate([&old](const FTrouble& trouble) { return trouble.Key == old.Key; }))
		{
			News.RemoveAll([&old](const FNews& news) { return news.Text.StartsWith(old.Text); });
		}
	}
	for (const FTrouble& trouble : Troubles)
	{
		if (!known.ContainsByPredicate([&trouble](const FTrouble& old) { return old.Key == trouble.Key; }) && IsNew(trouble))
		{
			const AActor* const place = trouble.Place.Get();
			Add(trouble.Text + (place && pawn ? TEXT(". The place is ") + TellWay(*pawn, place->GetActorLocation()) : FString()));
		}
	}
}

bool USampleNewsDisplay::IsNew(const FTrouble& trouble)
{
	// Longer than a lap of most trucks
	constexpr double LongAgo = 600.;
	const double* const last = trouble.ComesBack ? TimesOfReturn.Find(trouble.Text) : nullptr;
	const bool isNew = !last || GetWorld()->TimeSince(*last) > LongAgo;
	if (trouble.ComesBack)
	{
		TimesOfReturn.Add(trouble.Text, GetWorld()->GetTimeSeconds());
	}
	return isNew;
}

void USampleNewsDisplay::LookAtHotbar()
{
	const auto tell = [](int32 hotbar) { return FString::Printf(TEXT("The number keys now use hotbar %d"), hotbar + 1); };
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const int32 hotbar = player && player->GetActiveHotbar() ? player->GetCurrentHotbarIndex() : INDEX_NONE;
	const int32 before = Exchange(Hotbar, hotbar);
	TArray<FString> names;
	if (hotbar != INDEX_NONE)
	{
		for (const UQPHotbarShortcut* const shortcut : player->GetActiveHotbar()->GetAllShortcuts())
		{
			names.Add(GetShortcutName(shortcut));
		}
	}
	const TArray<FString> namesBefore = Exchange(OnHotbar, names);
	if (before == hotbar)
	{
		TellChangedHotbar(namesBefore);
	}
	// Also shows the hotbar if a loaded game does not start with the first one, because the player may have forgotten which one was
	// selected.
	else if (hotbar != INDEX_NONE && (before != INDEX_NONE || hotbar > 0))
	{
		News.RemoveAll([old = tell(before)](const FNews& news) { return news.Text == old; });
		Add(tell(hotbar));
	}
}

void USampleNewsDisplay::TellChangedHotbar(const TArray<FString>& before)
{
	for (int32 index = 0; index < FMath::Min(before.Num(), OnHotbar.Num()); ++index)
	{
		const FString& name = OnHotbar[index];
		if (!name.IsEmpty() && name != before[index])
		{
			Add(FString::Printf(TEXT("%s is now on the hotbar at number %d"), *name, index + 1));
		}
		// A shortcut that was moved to another slot is not gone.
		else if (name.IsEmpty() && !before[index].IsEmpty() && !OnHotbar.Contains(before[index]))
		{
			Add(FString::Printf(TEXT("%s is no longer on the hotbar"), *before[index]));
		}
	}
}

void USampleNewsDisplay::LookAtRights()
{
	const APlayerController* const owner = GetOwningPlayer();
	const AQPPlayerState* const player = owner ? owner->GetPlayerState<AQPPlayerState>() : nullptr;
	// The player who hosts the game is always an admin.
	if (player && GetWorld()->GetNetMode() == NM_Client && Exchange(IsAdmin, player->IsServerAdmin()) != player->IsServerAdmin())
	{
		Add(IsAdmin ? TEXT("You are an admin now. \"Administer\" in the menu shows what you can do")
					: TEXT("You are no longer an admin"));
	}
}

bool USampleNewsDisplay::IsHostAlone() const
{
	const AGameStateBase* const game = GetWorld()->GetGameState();
	return GetWorld()->GetNetMode() != NM_Client && (!game || game->PlayerArray.Num() < 2);
}

void USampleNewsDisplay::LookAtTime()
{
	const float speed = GetWorld()->GetWorldSettings()->GetEffectiveTimeDilation();
	float& known = GetGameInstance()->GetSubsystem<USampleKnownSpeed>()->Speed;
	// Hosts who play alone have changed the speed themselves. They are only reminded when somebody joins.
	if (!IsHostAlone() && Exchange(known, speed) != speed)
	{
		News.RemoveAll([](const FNews& news) { return news.Text.StartsWith(TEXT("Time now runs ")); });
		Add(speed == 1.f ? FString(TEXT("Time now runs at normal speed"))
						 : FString::Printf(TEXT("Time now runs %g times as fast as normal"), speed));
	}
}

void USampleNewsDisplay::LookAtRules()
{
	TArray<UQPUserSettingApplyType*> options;
	if (const UQPAdvancedGameSettings* const settings = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>())
	{
		settings->GetAllUserSettings(options);
	}
	for (const UQPUserSettingApplyType* const option : options)
	{
		// The other options are the game phase, which the goal shows, and each player's own rules.
		if (!option->GetId().StartsWith(TEXT("QP.GameRules.")) || option->GetAppliedValue().GetType() != EVariantTypes::Bool)
		{
			continue;
		}
		const bool isOn = option->GetAppliedValue().GetValue<bool>();
		const bool* const known = Rules.Find(option->GetId());
		if (known && *known != isOn && !IsHostAlone())
		{
			const auto tell = [name = option->GetUserSetting()->DisplayName.ToString()](bool isNowOn) {
				return FString::Printf(
					TEXT("The rule \"%s\" is now %s for everybody"), *name, isNowOn ? TEXT("on") : TEXT("off"));
			};
			News.RemoveAll([old = tell(!isOn)](const FNews& news) { return news.Text == old; });
			Add(tell(isOn));
		}
		Rules.Add(option->GetId(), isOn);
	}
}

void USampleNewsDisplay::NativeDestruct()
{
	if (Purchases.IsValid())
	{
		Purchases->PurchasedSchematicInstigatorDelegate.RemoveAll(this);
	}
	if (Game.IsValid())
	{
		Game->MapAreaVisistedDelegate.RemoveAll(this);
		Game->mOnAutoSaveTimeNotification.RemoveAll(this);
		Game->mOnRestartTimeNotification.RemoveAll(this);
	}
	Super::NativeDestruct();
}

void USampleNewsDisplay::LookIntoPockets()
{
	AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
	if (!body)
	{
		return;
	}
	TArray<FInventoryStack> stacks;
	body->GetInventory()->GetInventoryStacks(stacks);
	FCounts owned;
	for (const FInventoryStack& stack : stacks)
	{
		owned.FindOrAdd(stack.Item.GetItemClass()) += stack.NumItems;
	}
	const FCounts before = Exchange(Owned, owned);
	if (Exchange(Body, body) != body)
	{
		// A new character has a new inventory, so nothing was gained.
		Gained.Empty();
		return;
	}
	// Items that have left the pockets again do not count as gained.
	for (const auto& [item, count] : before)
	{
		const int32 loss = count - owned.FindRef(item);
		if (int32* const gain = loss > 0 ? Gained.Find(item) : nullptr)
		{
			*gain -= loss;
			if (*gain <= 0)
			{
				Gained.Remove(item);
			}
		}
	}
	for (const auto& [item, count] : owned)
	{
		const int32 gain = count - before.FindRef(item);
		if (gain > 0)
		{
			Gained.FindOrAdd(item) += gain;
			SecondsSinceGain = 0.f;
			SecondsUntold = FMath::Max(SecondsUntold, UE_SMALL_NUMBER);
		}
	}
}

void USampleNewsDisplay::TellGains()
{
	// While the player keeps digging or crafting, the text is updated only now and then, and once at the end.
	constexpr float UntilItIsOver = 4.f;
	constexpr float MostUntold = 15.f;
	constexpr float TimeToRead = 10.f;
	const UTextBlock* const text = Cast<UTextBlock>(GetWidgetFromName(TEXT("Gained")));
	const bool isTime =
		SecondsSinceGain > UntilItIsOver || SecondsUntold > MostUntold || (text && text->GetText().ToString().IsEmpty());
	if (Gained.IsEmpty())
	{
		SecondsUntold = 0.f;
	}
	if (SecondsUntold > 0.f && isTime)
	{
		SecondsUntold = 0.f;
		ShowText(*this, TEXT("Gained"),
			FString::JoinBy(Gained, TEXT("; "),
				[this](const auto& gain) {
					return FString::Printf(
						TEXT("%s, %d in total"), *TellItems({FItemAmount(gain.Key, gain.Value)}), Owned.FindRef(gain.Key));
				}));
		Gained.Empty();
	}
	if (SecondsSinceGain > TimeToRead)
	{
		ShowText(*this, TEXT("Gained"), FString());
	}
}

void USampleNewsDisplay::Listen()
{
	AQPSchematicManager* const purchases = Purchases.IsValid() ? nullptr : AQPSchematicManager::Get(GetWorld());
	if (purchases)
	{
		Purchases = purchases;
		purchases->PurchasedSchematicInstigatorDelegate.AddUniqueDynamic(this, &USampleNewsDisplay::TellOfPurchase);
	}
	AQPGameState* const game = Game.IsValid() ? nullptr : GetWorld()->GetGameState<AQPGameState>();
	if (game)
	{
		Game = game;
		game->MapAreaVisistedDelegate.AddUniqueDynamic(this, &USampleNewsDisplay::TellOfArea);
		game->mOnAutoSaveTimeNotification.AddUniqueDynamic(this, &USampleNewsDisplay::TellOfSaving);
		game->mOnRestartTimeNotification.AddUniqueDynamic(this, &USampleNewsDisplay::TellOfRestart);

		// The main menu had closed before this error occurred, so it is shown here.
		UQPGameInstance* const instance = Cast<UQPGameInstance>(GetGameInstance());
		FQPGameNetworkErrorMsg error;
		if (instance && instance->GetLatestNetworkError(error) && error.errorType == ENetworkFailure::NetDriverListenFailure)
		{
			Add(TEXT("Nobody can join: ") + error.errorMsg);
			instance->PopLatestNetworkError();
		}
		// Warns the host if nobody can join. The menu keeps this setting for later games, so players may have forgotten it.
		const USessionDefinition* const session = UCommonSessionStatics::GetSessionDefinitionForWorld(GetWorld());
		if (session && !session->bJoinable)
		{
			Add(TEXT(
				"Nobody can join this game, because you chose to play alone. To let others in, change \"Players\" in the menu"));
		}
	}
}

void USampleNewsDisplay::TellOfArea(TSubclassOf<UQPMapArea> area)
{
	Add(TEXT("New area discovered: ") + UQPMapArea::GetAreaDisplayName(area).ToString());
}

void USampleNewsDisplay::TellOfSaving(float timeLeft)
{
	// Only shows the notices of the last 15 seconds, because nobody has to stop playing for an autosave.
	constexpr float Soon = 15.f;
	if (timeLeft < Soon)
	{
		Add(FString::Printf(TEXT("The game will be saved in %.0f seconds"), timeLeft));
	}
}

void USampleNewsDisplay::TellOfRestart(float timeLeft)
{
	Add(FString::Printf(TEXT("The server will restart in %.0f seconds"), timeLeft));
}

void USampleNewsDisplay::TellOfPurchase(TSubclassOf<UQPSchematic> schematic, AQPCharacterPlayer* buyer)
{
	const bool isForBuyer = UQPSchematic::GetIsPlayerSpecific(schematic) || UQPSchematic::IsRepeatPurchasesAllowed(schematic);
	if (isForBuyer && buyer != AQPCharacterPlayer::FindBody(GetOwningPlayerPawn()))
	{
		// The host also receives purchases that other players made for themselves.
		return;
	}
	TArray<FString> recipes;
	FString description = UQPSchematic::GetSchematicDescription(schematic).ToString();
	for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
	{
		if (const UQPUnlockInfoOnly* const information = Cast<UQPUnlockInfoOnly>(unlock))
		{
			description += TEXT(" ") + information->GetUnlockDescription().ToString();
		}
		const UQPUnlockRecipe* const list = Cast<UQPUnlockRecipe>(unlock);
		for (const TSubclassOf<UQPRecipe>& recipe : list ? list->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
		{
			recipes.Add(UQPRecipe::GetRecipeName(recipe).ToString());
		}
	}
	const FString name = UQPSchematic::GetSchematicDisplayName(schematic).ToString();
	if (name.IsEmpty())
	{
		return;
	}
	description.TrimStartAndEndInline();
	FString text = TEXT("New: ") + name + TEXT(".") + (description.IsEmpty() ? FString() : TEXT(" ") + description);
	text += recipes.IsEmpty() ? FString() : TEXT(" You can now make: ") + FString::Join(recipes, TEXT(", "));
	Add(text);
}

void USampleNewsDisplay::TellChat() const
{
	const AQPChatManager* const chat = AQPChatManager::Get(GetWorld());
	if (!chat)
	{
		return;
	}
	TArray<FChatMessageStruct> messages;
	chat->GetReceivedChatMessages(messages);
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	FString text;
	for (const FChatMessageStruct& message : messages)
	{
		const FString name = AQPChatManager::GetChatMessageName(message);
		if (GetWorld()->TimeSince(message.LocalTime) < chat->GetMessageVisibleDuration())
		{
			const bool hasMark = unlocks && unlocks->DoesPlayerHaveCheckmarkUnlocked(name);
			text += (text.IsEmpty() ? TEXT("") : TEXT(" / ")) + name + (hasMark ? FirstCamperMark : TEXT("")) + TEXT(": ") +
					message.MessageString;
		}
	}
	ShowText(*this, TEXT("Chat"), text);
}
