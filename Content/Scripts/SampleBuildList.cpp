#include "SampleBuildList.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"

void USampleBuildList::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	GetBuildGun()->mOnMenuStateChanged.AddUniqueDynamic(this, &USampleBuildList::HearSection);
	Scroll(0);
}

void USampleBuildList::HearSection(EMenuStateSection newMenuState)
{
	Scroll(0);
}

/** Returns the entry `delta` places after `shown`, continuing at the other end of the list. Starts at the first one if `shown` is gone. */
template <typename T>
static T GetNext(const TArray<T>& things, const T& shown, int32 delta)
{
	const int32 next = FMath::Max(things.Find(shown), 0) + delta % things.Num();
	return things[(next + things.Num()) % things.Num()];
}

void USampleBuildList::Scroll_Implementation(int32 delta)
{
	Blueprint = nullptr;
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (GetBuildGun()->GetMenuStateSection() == EMenuStateSection::MSS_BLUEPRINT && blueprints)
	{
		const TArray<TObjectPtr<UQPBlueprintDescriptor>> all(blueprints->GetBlueprintsInMenuOrder());
		if (!all.IsEmpty())
		{
			Blueprint = LastBlueprint = GetNext(all, LastBlueprint, delta);
		}
		return;
	}
	TArray<TSubclassOf<UQPRecipe>> recipes;
	TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
	GetBuildGun()->GetAvailableRecipes(recipes, paints);
	if (GetBuildGun()->GetMenuStateSection() == EMenuStateSection::MSS_CUSTOMIZE)
	{
		recipes = TArray<TSubclassOf<UQPRecipe>>(paints);
	}
	if (!recipes.IsEmpty())
	{
		Recipe = GetNext(recipes, Recipe, delta);
	}
}

// Mouse buttons. The server is called too, but only the owning client reacts.

void USampleBuildList::PrimaryFire_Implementation()
{
	if (!HasEntry() || !GetBuildGun()->IsLocalInstigator())
	{
		return;
	}
	if (Blueprint)
	{
		AQPBlueprintSubsystem::Get(GetWorld())->SetActiveBlueprintHologramDescriptor(Blueprint);
		GetBuildGun()->GotoBuildState(UQPBlueprintSettings::Get()->mBlueprintRecipeClass.LoadSynchronous());
	}
	else if (UQPBuildGunStateBuild::IsBlueprintRecipe(Recipe))
	{
		// Lets the player choose the blueprint. Without blueprints, the list keeps showing buildings.
		const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
		if (blueprints && !blueprints->GetBlueprintsInMenuOrder().IsEmpty())
		{
			GetBuildGun()->SetMenuStateSection(EMenuStateSection::MSS_BLUEPRINT, true);
		}
	}
	else if (Recipe->IsChildOf<UQPCustomizationRecipe>())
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
	if (HasEntry() && body && GetBuildGun()->IsLocalInstigator())
	{
		body->GetQPPlayerController()->CreateShortcutRadialMenu();
	}
}

namespace
{
	/** Called for the number keys. Assigns the shown entry to that hotbar slot. */
	bool ChoosePlace(UQPInteractWidget* wheel, int32 index)
	{
		AQPPlayerController* const player = wheel->GetOwningPlayer<AQPPlayerController>();
		const AQPCharacterPlayer* const body = wheel->GetOwningPlayerPawn<AQPCharacterPlayer>();
		const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
		const USampleBuildList* const list =
			gun ? Cast<USampleBuildList>(gun->GetBuildGunStateFor(EBuildGunState::BGS_MENU)) : nullptr;
		if (!list || !list->HasEntry())
		{
			return false;
		}
		if (const UQPBlueprintDescriptor* const blueprint = list->GetBlueprint())
		{
			player->SetBlueprintShortcutOnIndex(blueprint->GetBlueprintNameAsString(), index);
		}
		else
		{
			player->SetShortcut(index, list->GetRecipe());
		}
		player->DestroyShortcutRadialMenu();
		return true;
	}

	const FScriptBodyRegistration Shortcuts(TEXT("Shortcuts.Choose"), MakeScriptBody(&ChoosePlace));
}
