#include "SampleSearchWindow.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/EditableText.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "ListEntries.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleWidgets.h"
#include "ThingNames.h"

namespace
{
	/** A building, blueprint or paint that the build gun can select. */
	struct FFindable
	{
		FString Name;
		/** Selects the entry in the build gun. If it is selected already, puts the build gun away, as the hotbar does. */
		TFunction<void()> Toggle;
		bool IsInHand = false;
		/** Null for blueprints and paints. */
		TSubclassOf<UQPItemDescriptor> Building;
	};

	TArray<FFindable> FindAll(AQPCharacterPlayer* body, const AQPBuildGun& gun)
	{
		TArray<FFindable> all;
		TArray<TSubclassOf<UQPRecipe>> recipes;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		gun.GetAvailableRecipes(recipes, paints);
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			// This recipe stands for all blueprints, which are added by name below.
			if (!UQPBuildGunStateBuild::IsBlueprintRecipe(recipe))
			{
				const TArray<FItemAmount> built = UQPRecipe::GetProducts(recipe);
				all.Add({UQPRecipe::GetRecipeName(recipe).ToString(), [=] { body->HotKeyRecipe(recipe); },
					gun.CompareActiveRecipeTo(recipe), built.IsEmpty() ? nullptr : built[0].ItemClass});
			}
		}
		const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(body->GetWorld());
		for (const UQPBlueprintDescriptor* const drawing :
			blueprints ? blueprints->GetBlueprintsInMenuOrder() : TArray<UQPBlueprintDescriptor*>())
		{
			const FString name = drawing->GetBlueprintNameAsString();
			all.Add({name, [=] { body->HotKeyBlueprint(name); }, gun.IsBlueprintDescriptorActive(drawing)});
		}
		for (const TSubclassOf<UQPCustomizationRecipe>& paint : paints)
		{
			all.Add({GetItemName(UQPCustomizationRecipe::GetCustomizationDescriptor(paint)), [=] { body->HotKeyPaint(paint); },
				gun.CompareActiveCustomizationRecipeTo(paint)});
		}
		return all;
	}

	/** Returns all matches. The shortest name comes first, because it is closest to the search text. */
	TArray<FFindable> FindFitting(TArray<FFindable> all, const FString& words)
	{
		all.RemoveAll([&words](const FFindable& each) { return !each.Name.Contains(words); });
		all.StableSort([](const FFindable& a, const FFindable& b) { return a.Name.Len() < b.Name.Len(); });
		return all;
	}

	/** Returns the names of all buildings whose descriptions contain the words, such as "Engine Car" for "train". */
	TArray<FString> FindDescribed(const TArray<FFindable>& all, const FString& words)
	{
		TArray<FString> names;
		for (const FFindable& each : all)
		{
			if (each.Building && UQPItemDescriptor::GetItemDescription(each.Building).ToString().Contains(words))
			{
				names.AddUnique(each.Name);
			}
		}
		return names;
	}

	/** Returns which machines make items with such a name: "Two-Belt Press makes Iron Plate". Empty if the player can build none. */
	FString TellMakers(const AQPBuildGun& gun, const FString& words)
	{
		constexpr int32 MostToList = 4;
		TArray<TSubclassOf<UQPRecipe>> buildings;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		gun.GetAvailableRecipes(buildings, paints);
		const AQPRecipeManager* const manager = AQPRecipeManager::Get(gun.GetWorld());
		TArray<FString> makers;
		for (const TSubclassOf<UQPRecipe>& building : manager ? buildings : TArray<TSubclassOf<UQPRecipe>>())
		{
			const TArray<FItemAmount> built = UQPRecipe::GetProducts(building);
			const TSubclassOf<AActor> machine =
				built.IsEmpty() ? nullptr : UQPBuildDescriptor::GetBuildClass(built[0].ItemClass.Get());
			TArray<TSubclassOf<UQPRecipe>> recipes;
			if (machine)
			{
				manager->GetAvailableRecipesForProducer(machine.Get(), recipes);
			}
			for (const TSubclassOf<UQPRecipe>& recipe : recipes)
			{
				for (const FItemAmount& product : UQPRecipe::GetProducts(recipe))
				{
					if (const FString item = GetItemName(product.ItemClass); item.Contains(words))
					{
						makers.AddUnique(GetItemName(built[0].ItemClass) + TEXT(" makes ") + item);
					}
				}
			}
		}
		return JoinNames(makers, MostToList);
	}
}

void USampleSearchWindow::NativeConstruct()
{
	Super::NativeConstruct();
	if (UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line"))))
	{
		line->OnTextChanged.AddUniqueDynamic(this, &USampleSearchWindow::ShowFound);
		ShowFound(line->GetText());
	}
}

void USampleSearchWindow::ShowFound(const FText& Text)
{
	constexpr int32 MostToList = 12;
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
	const FString words = Text.ToString();
	if (!gun || words.IsEmpty())
	{
		ShowText(*this, TEXT("Found"),
			FString(TEXT("Write a part of the name of a building, blueprint or paint, and press Enter. You get the one that is "
						 "found first")));
		return;
	}
	const TArray<FFindable> all = FindAll(body, *gun);
	TArray<FString> names;
	for (const FFindable& each : FindFitting(all, words))
	{
		names.AddUnique(each.Name);
	}
	const FString makers = names.IsEmpty() ? TellMakers(*gun, words) : FString();
	// Enter selects nothing if only descriptions contain the words.
	const FString heading = names.IsEmpty() ? TEXT("Similar names: ") : TEXT("");
	names = names.IsEmpty() ? FindDescribed(all, words) : names;
	const int32 left = names.Num() - MostToList;
	names.SetNum(FMath::Min(names.Num(), MostToList));
	ShowText(*this, TEXT("Found"),
		!makers.IsEmpty() ? makers
		: names.IsEmpty()
			? FString(TEXT("Nothing found"))
			: heading + FString::Join(names, TEXT(", ")) + (left > 0 ? FString::Printf(TEXT(" and %d more"), left) : FString()));
}

FString USampleSearchWindow::FindName(AQPCharacterPlayer& body, const FString& words)
{
	const AQPBuildGun* const gun = body.GetBuildGun();
	const TArray<FFindable> all = gun && !words.IsEmpty() ? FindAll(&body, *gun) : TArray<FFindable>();
	const TArray<FFindable> found = FindFitting(all, words);
	return found.IsEmpty() ? FString() : found[0].Name;
}

void USampleSearchWindow::Take(const FString& line)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
	if (!gun || line.IsEmpty())
	{
		return;
	}
	const TArray<FFindable> all = FindAll(body, *gun);
	if (const TArray<FFindable> found = FindFitting(all, line); !found.IsEmpty())
	{
		// Choosing the same building again resets the gun. Otherwise a belt whose start is placed would take the next click for its end.
		const bool beginsAnew = found[0].IsInHand && gun->IsInState(EBuildGunState::BGS_BUILD);
		if (beginsAnew)
		{
			gun->GotoState(EBuildGunState::BGS_NONE);
		}
		if (!found[0].IsInHand || beginsAnew)
		{
			found[0].Toggle();
		}
		return;
	}
	TArray<FString> known;
	for (const FFindable& each : all)
	{
		known.AddUnique(each.Name);
	}
	known.Sort();
	TArray<FString> words;
	line.ParseIntoArrayWS(words);
	TArray<FString> similar = known.FilterByPredicate([&words](const FString& name)
		{ return words.ContainsByPredicate([&name](const FString& word) { return name.Contains(word); }); });
	similar = similar.IsEmpty() ? FindDescribed(all, line) : similar;
	const FString makers = TellMakers(*gun, line);
	const FString hint = !makers.IsEmpty()    ? makers
						 : !similar.IsEmpty() ? TEXT("Similar names: ") + FString::Join(similar, TEXT(", "))
											  : TEXT("You have: ") + FString::Join(known, TEXT(", "));
	ShowMessage(*this,
		FText::FromString(FString::Printf(TEXT("You have no building, blueprint or paint called \"%s\". %s"), *line, *hint)));
}
