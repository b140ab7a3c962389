#include "SampleSearchWindow.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Recipes/QPRecipe.h"
#include "ListEntries.h"
#include "SampleWidgets.h"

namespace
{
	/** Something for the build gun: a building, a drawing or a paint. */
	struct FFindable
	{
		FString Name;
		TFunction<void()> Take;
	};

	TArray<FFindable> FindAll(AQPCharacterPlayer* body, const AQPBuildGun& gun)
	{
		TArray<FFindable> all;
		TArray<TSubclassOf<UQPRecipe>> recipes;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		gun.GetAvailableRecipes(recipes, paints);
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			// Without a drawing, the gun has nothing to place.
			if (!UQPBuildGunStateBuild::IsBlueprintRecipe(recipe))
			{
				all.Add({UQPRecipe::GetRecipeName(recipe).ToString(), [=] { body->HotKeyRecipe(recipe); }});
			}
		}
		const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(body->GetWorld());
		for (const UQPBlueprintDescriptor* const drawing :
			blueprints ? blueprints->GetBlueprintsInMenuOrder() : TArray<UQPBlueprintDescriptor*>())
		{
			const FString name = drawing->GetBlueprintNameAsString();
			all.Add({name, [=] { body->HotKeyBlueprint(name); }});
		}
		for (const TSubclassOf<UQPCustomizationRecipe>& paint : paints)
		{
			all.Add({GetItemName(UQPCustomizationRecipe::GetCustomizationDescriptor(paint)), [=] { body->HotKeyPaint(paint); }});
		}
		return all;
	}

	/** The shortest name is the one that says least beside what was asked for. */
	const FFindable* FindBest(const TArray<FFindable>& all, const FString& words)
	{
		const FFindable* found = nullptr;
		for (const FFindable& each : all)
		{
			if (each.Name.Contains(words) && (!found || each.Name.Len() < found->Name.Len()))
			{
				found = &each;
			}
		}
		return found;
	}
}

FString USampleSearchWindow::FindName(AQPCharacterPlayer& body, const FString& words)
{
	const AQPBuildGun* const gun = body.GetBuildGun();
	const TArray<FFindable> all = gun && !words.IsEmpty() ? FindAll(&body, *gun) : TArray<FFindable>();
	const FFindable* const found = FindBest(all, words);
	return found ? found->Name : FString();
}

void USampleSearchWindow::Take(const FString& line)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
	if (!gun || line.IsEmpty())
	{
		return;
	}
	const TArray<FFindable> all = FindAll(body, *gun);
	if (const FFindable* const found = FindBest(all, line))
	{
		found->Take();
		return;
	}
	TArray<FString> known;
	for (const FFindable& each : all)
	{
		known.AddUnique(each.Name);
	}
	known.Sort();
	ShowMessage(
		*this, FText::FromString(FString::Printf(TEXT("You know no building, drawing or paint called \"%s\". There are: %s"),
				   *line, *FString::Join(known, TEXT(", ")))));
}
