#include "SampleBuildList.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"

void USampleBuildList::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	Scroll(0);
}

void USampleBuildList::Scroll_Implementation(int32 delta)
{
	TArray<TSubclassOf<UQPRecipe>> recipes;
	TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
	GetBuildGun()->GetAvailableRecipes(recipes, paints);
	if (GetBuildGun()->GetMenuStateSection() == EMenuStateSection::MSS_CUSTOMIZE)
	{
		recipes = TArray<TSubclassOf<UQPRecipe>>(paints);
	}
	if (!recipes.IsEmpty())
	{
		const int32 next = FMath::Max(recipes.Find(Recipe), 0) + delta % recipes.Num();
		Recipe = recipes[(next + recipes.Num()) % recipes.Num()];
	}
}

// The server hears of the buttons, too, but the player's own machine decides.

void USampleBuildList::PrimaryFire_Implementation()
{
	if (!Recipe || !GetBuildGun()->IsLocalInstigator())
	{
		return;
	}
	if (Recipe->IsChildOf<UQPCustomizationRecipe>())
	{
		GetBuildGun()->GotoPaintState(Recipe.Get(), true);
	}
	else
	{
		GetBuildGun()->GotoBuildState(Recipe);
	}
}

void USampleBuildList::SecondaryFire_Implementation()
{
	const AQPCharacterPlayer* const body = GetBuildGun()->GetInstigatorCharacter();
	if (Recipe && body && GetBuildGun()->IsLocalInstigator())
	{
		body->GetQPPlayerController()->CreateShortcutRadialMenu();
	}
}

namespace
{
	/** The number keys are the places on the hotbar. */
	bool ChoosePlace(UQPInteractWidget* wheel, int32 index)
	{
		AQPPlayerController* const player = wheel->GetOwningPlayer<AQPPlayerController>();
		const AQPCharacterPlayer* const body = wheel->GetOwningPlayerPawn<AQPCharacterPlayer>();
		const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
		const USampleBuildList* const list =
			gun ? Cast<USampleBuildList>(gun->GetBuildGunStateFor(EBuildGunState::BGS_MENU)) : nullptr;
		if (!list || !list->GetRecipe())
		{
			return false;
		}
		player->SetShortcut(index, list->GetRecipe());
		player->DestroyShortcutRadialMenu();
		return true;
	}

	const FScriptBodyRegistration Shortcuts(TEXT("Shortcuts.Choose"), MakeScriptBody(&ChoosePlace));
}
