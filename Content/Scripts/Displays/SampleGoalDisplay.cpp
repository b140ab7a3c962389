#include "SampleGoalDisplay.h"

#include "Framework/QPGameState.h"
#include "Items/QPBuildDescriptor.h"
#include "ListEntries.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleGoals.h"
#include "SampleWidgets.h"

static TArray<FString> ToStrings(const TArray<FText>& texts)
{
	TArray<FString> strings;
	for (const FText& text : texts)
	{
		strings.Add(text.ToString());
	}
	return strings;
}

void USampleGoalDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (Pause.IsOver(deltaTime, 0.5f))
	{
		Refresh();
	}
}

void USampleGoalDisplay::Refresh()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(player);
	const UQPOnboardingStep* const step = intro ? intro->GetCurrentOnboardingStep() : nullptr;
	// While a player joins, the client has not received all buildings, so goals would seem not to be reached.
	if (!step || player->IsRespawning())
	{
		return;
	}
	if (intro->GetIsTutorialCompleted())
	{
		ShowPhase();
		return;
	}
	Show(step->Title.ToString(), ToStrings(step->Objectives), ToStrings(step->Hints));
}

void USampleGoalDisplay::Show(const FString& title, const TArray<FString>& objectives, const TArray<FString>& hints) const
{
	const auto set = [this](const TCHAR* name, const FString& text) {
		ShowText(
			*this, name, UQPInputLibrary::FormatStringWithInputActionNames(GetOwningPlayer(), FText::FromString(text), false));
	};
	set(TEXT("Title"), title);
	set(TEXT("Objectives"), FString::Join(objectives, TEXT(". ")));
	set(TEXT("Hints"), FString::Join(hints, TEXT(".\n")));
}

void USampleGoalDisplay::ShowPhase() const
{
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetOwningPlayer());
	const AQPGameState* const state = AQPGameState::Find(GetOwningPlayer());
	const UQPGamePhase* const current = phases ? phases->GetCurrentGamePhase() : nullptr;
	const UQPGamePhase* const next = phases ? phases->GetTargetGamePhase() : nullptr;
	if (!current || !state)
	{
		return;
	}
	if (!next)
	{
		TArray<FString> pastimes = FindPastimes();
		const bool isAllDone = pastimes.IsEmpty();
		pastimes.Insert(
			isAllDone ? TEXT("You have completed the last phase and everything else") : TEXT("You have completed the last phase"),
			0);
		Show(current->mDisplayName.ToString(), pastimes,
			{TEXT("Ideas for a project: a railway between all your factories, a hall around them, or drones that bring concrete "
				  "to it")});
		return;
	}
	const FString name = next->mDisplayName.ToString();
	TArray<FString> objectives;
	TArray<FString> hints = {TEXT("Milestones at the terminal unlock new machines. Belts can bring items to the tower, too")};
	const bool isPaid = phases->ReadyToGoToNextGamePhase();
	const FSampleGoal* const goal = Goals ? Goals->FindNext(*GetWorld(), *next) : nullptr;
	if (!state->IsSpaceElevatorBuilt())
	{
		objectives.Add(TEXT("Build the delivery tower"));
		hints = {
			TEXT("Type \"Press {PlayerActions_ToggleQuickSearch} Delivery Tower\", \"Press Turn 90 -5\", \"Press Click\" and "
				 "\"Press {PlayerActions_BuildGun_Build}\"")};
	}
	else if (goal && !isPaid)
	{
		objectives.Add(goal->Objective.ToString());
		hints = ToStrings(goal->Hints);
	}
	if (isPaid)
	{
		objectives.Add(FString::Printf(TEXT("Send the delivery for the phase \"%s\" at the delivery tower"), *name));
	}
	else
	{
		objectives.Add(FString::Printf(
			TEXT("Deliver %s at the delivery tower for the phase \"%s\""), *TellItems(GetMissingParts(*phases)), *name));
	}
	Show(current->mDisplayName.ToString(), objectives, hints);
}

/** Returns the name of a building of this type that players can build. Empty if there is none. */
static FString FindBuildable(const UWorld* world, const UClass* type)
{
	TArray<TSubclassOf<UQPRecipe>> recipes;
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(world))
	{
		manager->GetAllAvailableRecipes(recipes);
	}
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		for (const FItemAmount& product : UQPRecipe::GetProducts(recipe))
		{
			const TSubclassOf<AActor> building = UQPBuildDescriptor::GetBuildClass(product.ItemClass.Get());
			if (building && building->IsChildOf(type))
			{
				return GetItemName(product.ItemClass);
			}
		}
	}
	return FString();
}

TArray<FString> USampleGoalDisplay::FindPastimes() const
{
	const AQPSchematicManager* const manager = AQPSchematicManager::Get(GetOwningPlayer());
	TArray<FString> pastimes;
	const auto add = [&](const FString& text, ESchematicType type)
	{
		TArray<TSubclassOf<UQPSchematic>> left;
		manager->GetAvailableNonPurchasedSchematicsOfTypes({type}, left);
		// Leaves out schematics that are only announced, that the player has already, or that can be bought again and again.
		left.RemoveAll(
			[&](const TSubclassOf<UQPSchematic>& schematic)
			{
				return UQPSchematic::GetUnlocks(schematic).IsEmpty() || UQPSchematic::IsRepeatPurchasesAllowed(schematic) ||
					   manager->IsSchematicPurchased(schematic, GetOwningPlayer());
			});
		UQPSchematic::SortByMenuPriority(left);
		if (!left.IsEmpty())
		{
			pastimes.Add(text + FString::JoinBy(left, TEXT(", "),
									[](const TSubclassOf<UQPSchematic>& schematic)
									{ return UQPSchematic::GetSchematicDisplayName(schematic).ToString(); }));
		}
	};
	if (manager)
	{
		add(TEXT("More to unlock at the terminal: "), ESchematicType::EST_Milestone);
		const auto addBuilding = [&](const UClass* building, ESchematicType type)
		{
			if (const FString name = FindBuildable(GetWorld(), building); !name.IsEmpty())
			{
				add(name + TEXT(": "), type);
			}
		};
		addBuilding(AQPBuildableMAM::StaticClass(), ESchematicType::EST_MAM);
		addBuilding(AQPBuildableResourceSinkShop::StaticClass(), ESchematicType::EST_ResourceSink);
	}
	return pastimes;
}
