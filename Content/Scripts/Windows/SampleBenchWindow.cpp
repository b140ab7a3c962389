#include "SampleBenchWindow.h"

#include "Components/Button.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/WorldSettings.h"
#include "Interface/QPManufacturingButton.h"
#include "ListEntries.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleNewsDisplay.h"

static UQPWorkBench* FindBench(const UObject* thing)
{
	const AActor* const building = Cast<AActor>(thing);
	return building ? building->FindComponentByClass<UQPWorkBench>() : nullptr;
}

void USampleBenchWindow::NativeConstruct()
{
	Super::NativeConstruct();
	UQPManufacturingButton* const button = Cast<UQPManufacturingButton>(GetWidgetFromName(TEXT("Craft")));
	UQPWorkBench* const bench = FindBench(mInteractObject);
	if (button && bench)
	{
		button->SetButton(Cast<UButton>(button->GetRootWidget()));
		bench->SetupManufacturingButton(button);
		button->OnManufacturePressed.AddUniqueDynamic(this, &USampleBenchWindow::Produce);
	}
}

void USampleBenchWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	const UQPManufacturingButton* const button = Cast<UQPManufacturingButton>(GetWidgetFromName(TEXT("Craft")));
	// Widgets measure real time, but crafting follows the world's time dilation.
	const AWorldSettings* const world = GetWorld()->GetWorldSettings();
	const float seconds = deltaTime * (world ? world->GetEffectiveTimeDilation() : 1.f);
	HeldTime = button && button->IsButtonHeld() ? HeldTime + seconds : 0.f;
	Super::NativeTick(geometry, deltaTime);
}

bool USampleBenchWindow::IsIdle() const
{
	const UQPWorkBench* const bench = FindBench(mInteractObject);
	return bench && !bench->CanProduce(bench->GetCurrentRecipe(), bench->GetInventory());
}

void USampleBenchWindow::Produce(float)
{
	if (UQPWorkBench* const bench = FindBench(mInteractObject))
	{
		// Does not use the time that the button reports, because it is too short in long frames.
		const float seconds = Exchange(HeldTime, 0.f);
		const float missing = (1.f - bench->GetManufacturingProgress()) * bench->GetCurrentDuration();
		if (!IsIdle())
		{
			// The bench finishes at most one item and drops the rest of the time, so the rest counts for the next item.
			HeldTime = FMath::Max(seconds - missing, 0.f);
		}
		bench->Produce(seconds);
		const TSubclassOf<UQPRecipe> recipe = bench->GetCurrentRecipe();
		if (!recipe)
		{
			USampleNewsDisplay::Tell(GetOwningPlayer(), TEXT("Choose what to make first"));
		}
		else if (!bench->CanProduce(recipe, bench->GetInventory()) &&
				 CheckRoom(*this, bench->GetInventory(), UQPRecipe::GetProducts(recipe)[0].ItemClass))
		{
			TellWhatIsMissing(*this, UQPRecipe::GetRecipeName(recipe).ToString(), UQPRecipe::GetIngredients(recipe), false);
		}
	}
}
