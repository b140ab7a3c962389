#include "SampleBenchWindow.h"

#include "Components/Button.h"
#include "GameFramework/Actor.h"
#include "Interface/QPManufacturingButton.h"
#include "Recipes/QPWorkBench.h"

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

void USampleBenchWindow::Produce(float seconds)
{
	if (UQPWorkBench* const bench = FindBench(mInteractObject))
	{
		bench->Produce(seconds);
	}
}
