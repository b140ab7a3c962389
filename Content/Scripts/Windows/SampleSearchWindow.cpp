#include "SampleSearchWindow.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Recipes/QPRecipe.h"

void USampleSearchWindow::Take(const FString& line)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
	if (!gun || line.IsEmpty())
	{
		return;
	}
	TArray<TSubclassOf<UQPRecipe>> recipes;
	TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
	gun->GetAvailableRecipes(recipes, paints);
	const auto getName = [](TSubclassOf<UQPRecipe> recipe) { return UQPRecipe::GetRecipeName(recipe).ToString(); };
	// The shortest name is the one that says least beside what was asked for.
	TSubclassOf<UQPRecipe> found;
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		if (getName(recipe).Contains(line) && (!found || getName(recipe).Len() < getName(found).Len()))
		{
			found = recipe;
		}
	}
	if (found)
	{
		body->HotKeyRecipe(found);
		return;
	}
	TArray<FString> known;
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		known.AddUnique(getName(recipe));
	}
	known.Sort();
	const FString answer =
		FString::Printf(TEXT("You know no building called \"%s\". There are: %s"), *line, *FString::Join(known, TEXT(", ")));
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(
		GetOwningPlayer(), FText(), FText::FromString(answer), FPopupClosed(), EPopupId::PID_OK, nullptr, this, true);
}
