#include "SampleNewsDisplay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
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
	SecondsOfGains -= Pause;
	SecondsOfNews -= Pause;
	if (SecondsOfGains <= 0.f)
	{
		Gained.Empty();
		Show(*this, TEXT("Gained"), FString());
	}
	if (SecondsOfNews <= 0.f)
	{
		Show(*this, TEXT("News"), FString());
	}
	LookIntoPockets();
	ListenToPurchases();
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
	constexpr float TimeToRead = 4.f;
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
	bool isNew = false;
	for (const auto& [item, count] : owned)
	{
		const int32 gain = count - before.FindRef(item);
		if (gain > 0)
		{
			Gained.FindOrAdd(item) += gain;
			isNew = true;
		}
	}
	if (isNew)
	{
		SecondsOfGains = TimeToRead;
		TArray<FString> texts;
		for (const auto& [item, count] : Gained)
		{
			texts.Add(FString::Printf(TEXT("%s, %d in all"), *TellItems({FItemAmount(item, count)}), owned.FindRef(item)));
		}
		Show(*this, TEXT("Gained"), FString::Join(texts, TEXT("; ")));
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
	Show(*this, TEXT("News"),
		FString::Printf(TEXT("You have %s. %s%s%s"), *name, *description, recipes.IsEmpty() ? TEXT("") : TEXT(" You can make: "),
			*FString::Join(recipes, TEXT(", "))));
}
