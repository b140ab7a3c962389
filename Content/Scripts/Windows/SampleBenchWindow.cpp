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
	HeldTime = button && button->IsButtonHeld() ? HeldTime + deltaTime : 0.f;
	Super::NativeTick(geometry, deltaTime);
}

void USampleBenchWindow::Produce(float)
{
	if (UQPWorkBench* const bench = FindBench(mInteractObject))
	{
		// The button reports a fixed time once per frame, which is less than the time that has passed if the frames are long.
		const float seconds = Exchange(HeldTime, 0.f);
		// The widget measures real time, but crafting follows the world's time dilation.
		const AWorldSettings* const world = GetWorld()->GetWorldSettings();
		bench->Produce(seconds * (world ? world->GetEffectiveTimeDilation() : 1.f));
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
