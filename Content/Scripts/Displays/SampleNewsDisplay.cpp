#include "SampleNewsDisplay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Engine/World.h"
#include "GameFramework/GameStateBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Online/QPChatManager.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"

static void Show(const UUserWidget& display, const TCHAR* name, const FString& text)
{
	UTextBlock* const block = Cast<UTextBlock>(display.GetWidgetFromName(name));
	if (block && block->GetText().ToString() != text)
	{
		block->SetText(FText::FromString(text));
	}
}

void USampleNewsDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	constexpr float Pause = 0.25f;
	Super::NativeTick(geometry, deltaTime);
	SecondsUntilLook -= deltaTime;
	if (SecondsUntilLook > 0.f)
	{
		return;
	}
	SecondsUntilLook = Pause;
	SecondsOfNews -= Pause;
	if (SecondsOfNews <= 0.f)
	{
		Show(*this, TEXT("News"), FString());
	}
	SecondsSinceGain += Pause;
	SecondsUntold += SecondsUntold > 0.f ? Pause : 0.f;
	LookIntoPockets();
	TellGains();
	ListenToPurchases();
	TellChat();
}

void USampleNewsDisplay::NativeDestruct()
{
	if (Purchases.IsValid())
	{
		Purchases->PurchasedSchematicDelegate.RemoveAll(this);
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
		return;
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
	// Whoever digs or crafts on and on reads it now and then, and once it is over.
	constexpr float UntilItIsOver = 4.f;
	constexpr float MostUntold = 15.f;
	constexpr float TimeToRead = 10.f;
	const UTextBlock* const text = Cast<UTextBlock>(GetWidgetFromName(TEXT("Gained")));
	const bool isTime =
		SecondsSinceGain > UntilItIsOver || SecondsUntold > MostUntold || (text && text->GetText().ToString().IsEmpty());
	if (SecondsUntold > 0.f && isTime)
	{
		SecondsUntold = 0.f;
		Show(*this, TEXT("Gained"),
			FString::JoinBy(Gained, TEXT("; "),
				[this](const auto& gain) {
					return FString::Printf(
						TEXT("%s, %d in all"), *TellItems({FItemAmount(gain.Key, gain.Value)}), Owned.FindRef(gain.Key));
				}));
		Gained.Empty();
	}
	if (SecondsSinceGain > TimeToRead)
	{
		Show(*this, TEXT("Gained"), FString());
	}
}

void USampleNewsDisplay::ListenToPurchases()
{
	AQPSchematicManager* const purchases = Purchases.IsValid() ? nullptr : AQPSchematicManager::Get(GetWorld());
	if (purchases)
	{
		Purchases = purchases;
		purchases->PurchasedSchematicDelegate.AddUniqueDynamic(this, &USampleNewsDisplay::TellOfPurchase);
	}
}

void USampleNewsDisplay::TellOfPurchase(TSubclassOf<UQPSchematic> schematic)
{
	constexpr float TimeToRead = 15.f;
	TArray<FString> recipes;
	for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
	{
		const UQPUnlockRecipe* const list = Cast<UQPUnlockRecipe>(unlock);
		for (const TSubclassOf<UQPRecipe>& recipe : list ? list->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
		{
			recipes.Add(UQPRecipe::GetRecipeName(recipe).ToString());
		}
	}
	const FString name = UQPSchematic::GetSchematicDisplayName(schematic).ToString();
	const FString description = UQPSchematic::GetSchematicDescription(schematic).ToString();
	if (name.IsEmpty())
	{
		return;
	}
	SecondsOfNews = TimeToRead;
	FString text = TEXT("You have ") + name + TEXT(". ") + description;
	text += recipes.IsEmpty() ? FString() : TEXT(" You can make: ") + FString::Join(recipes, TEXT(", "));
	Show(*this, TEXT("News"), text);
}

void USampleNewsDisplay::TellChat() const
{
	const AQPChatManager* const chat = AQPChatManager::Get(GetWorld());
	const AGameStateBase* const game = GetWorld()->GetGameState();
	if (!chat || !game)
	{
		return;
	}
	TArray<FChatMessageStruct> messages;
	chat->GetReceivedChatMessages(messages);
	FString text;
	for (const FChatMessageStruct& message : messages)
	{
		if (game->GetServerWorldTimeSeconds() - message.ServerTimeStamp < chat->GetMessageVisibleDuration())
		{
			text += (text.IsEmpty() ? TEXT("") : TEXT(" / ")) + AQPChatManager::GetChatMessageName(message) + TEXT(": ") +
					message.MessageString;
		}
	}
	Show(*this, TEXT("Chat"), text);
}
