#include "SampleVehicleDisplay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Vehicles/QPWheeledVehicle.h"

/** "Truck: 34 km/h, with 19 Coal. Health 100" */
static FString Tell(const AQPWheeledVehicle& truck, const AQPCharacterPlayer& driver)
{
	constexpr double KilometersPerHour = 0.036;
	TArray<FInventoryStack> fuel;
	truck.GetFuelInventory()->GetInventoryStacks(fuel);
	return FString::Printf(TEXT("%s: %.0f km/h, %s. Health %d"), *truck.mDisplayName.ToString(),
		truck.GetVelocity().Size() * KilometersPerHour,
		!truck.HasFuel() ? TEXT("without fuel: its menu takes some out of your pockets")
		: fuel.IsEmpty()
			? TEXT("burns the last of its fuel")
			: *FString::Printf(TEXT("with %s"), *TellItems({FItemAmount(fuel[0].Item.GetItemClass(), fuel[0].NumItems)})),
		FMath::CeilToInt(100 * driver.GetHealthPercentage()));
}

void USampleVehicleDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	const AQPWheeledVehicle* const truck = GetOwningPlayerPawn<AQPWheeledVehicle>();
	const FString shown = truck && truck->GetDriver() ? Tell(*truck, *truck->GetDriver()) : FString();
	UTextBlock* const text = Cast<UTextBlock>(GetRootWidget());
	if (text && text->GetText().ToString() != shown)
	{
		text->SetText(FText::FromString(shown));
	}
}
