#include "SampleStateDisplay.h"

#include "BeltRoutes.h"
#include "Blueprint/WidgetTree.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PanelWidget.h"
#include "Components/TextBlock.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Railways/QPFreightWagon.h"
#include "SampleStateInterface.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "Vehicles/QPVehicle.h"

static FString TellState(const UObject& thing)
{
	return thing.Implements<USampleStateInterface>() ? ISampleStateInterface::Execute_TellState(&thing) : FString();
}

/** Example: "Rifle: Round 3 of 5". If the name or the state is empty, returns only the other one. */
static FString Join(const FString& name, const FString& state)
{
	return name.IsEmpty() || state.IsEmpty() ? name + state : name + TEXT(": ") + state;
}

/** Returns a message if the host has been silent for some time. Rounded to 5 s, so that the text does not change every second. */
static FString TellSilence(const UWorld& world)
{
	constexpr int32 Step = 5;
	const UNetDriver* const driver = world.GetNetDriver();
	const UNetConnection* const host = driver ? driver->ServerConnection : nullptr;
	const int32 seconds = host ? int32(host->GetSilence()) / Step * Step : 0;
	return seconds > 0 ? FString::Printf(TEXT("No answer from the server for %d seconds"), seconds) : FString();
}

/**
 * Returns the building or freight car that the player looks at, within 30 m. It does not have to be usable or in reach.
 *
 * Trucks and engines are left out, because they show their state to the driver.
 */
static const AActor* FindThingInView(const APlayerController& player, const AQPCharacterPlayer& body)
{
	constexpr double Far = 3000.;
	FVector eyes;
	FRotator view;
	player.GetPlayerViewPoint(eyes, view);
	FCollisionQueryParams params(TEXT("Read"), false, &body);
	params.AddIgnoredActor(player.GetPawn());
	FHitResult hit;
	player.GetWorld()->LineTraceSingleByChannel(hit, eyes, eyes + view.Vector() * Far, ECC_Visibility, params);
	const auto isShown = [](const AActor* thing)
	{ return thing && (thing->IsA<AQPBuildable>() || thing->IsA<AQPFreightWagon>()); };
	const AActor* const seen = FindThing(hit);
	// Players see through the opening of a portal, but can use it there.
	const AActor* const usable = body.GetBestUsableActor();
	return isShown(seen) ? seen : isShown(usable) ? usable : nullptr;
}

TArray<FString> USampleStateDisplay::FindLines(const AQPCharacterPlayer& body) const
{
	TArray<FString> lines;
	if (const FString silence = TellSilence(*GetWorld()); !silence.IsEmpty())
	{
		lines.Add(silence);
	}
	if (const AQPVehicle* const vehicle = GetOwningPlayerPawn<AQPVehicle>())
	{
		lines.Add(Join(vehicle->mDisplayName.ToString(), TellState(*vehicle)));
		// On foot, USamplePlayerDisplay shows the health.
		lines.Add(FString::Printf(TEXT("Your health: %d"), FMath::CeilToInt(100 * body.GetHealthPercentage())));
	}
	if (const FString state = TellState(body); !state.IsEmpty())
	{
		lines.Add(state);
	}
	for (const AQPEquipment* const equipment : body.GetActiveEquipments())
	{
		// Equipment that comes with a new character gets its owner one frame later.
		if (!equipment || equipment->GetInstigatorCharacter() != &body)
		{
			continue;
		}
		// Equipment without a slot is always active, so its name is left out and it appears only if it has a state.
		const bool isSlotted = body.GetEquipmentInSlot(equipment->mEquipmentSlot) == equipment;
		const TSubclassOf<UQPItemDescriptor> item =
			isSlotted ? body.GetActiveEquipmentItem(equipment->mEquipmentSlot).GetItemClass() : nullptr;
		// The equipment may be the build gun instead of the item's own tool, because both use the same slot.
		const bool isOfItem = item && equipment->IsA(UQPEquipmentDescriptor::GetEquipmentClass(item.Get()));
		const FString line = Join(isOfItem ? UQPItemDescriptor::GetItemName(item).ToString() : FString(), TellState(*equipment));
		if (!line.IsEmpty())
		{
			lines.Add(line);
		}
	}
	const AActor* const thing = FindThingInView(*GetOwningPlayer(), body);
	for (const FString& state :
		thing ? TArray<FString>{TellState(*thing), TellLack(*thing), TellBeltRoutes(*thing), TellBlockedBelt(*thing)}
			  : TArray<FString>())
	{
		if (!state.IsEmpty())
		{
			lines.Add(Join(GetThingName(*thing), state));
		}
	}
	return lines;
}

void USampleStateDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (!Pause.IsOver(deltaTime, 0.1f))
	{
		return;
	}
	const AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
	const TArray<FString> lines = body ? FindLines(*body) : TArray<FString>();
	UPanelWidget* const entries = Cast<UPanelWidget>(GetWidgetFromName(TEXT("Entries")));
	const FString all = FString::Join(lines, TEXT("\n"));
	if (!entries || all.Equals(Shown))
	{
		return;
	}
	Shown = all;
	while (entries->GetChildrenCount() > lines.Num())
	{
		entries->RemoveChildAt(lines.Num());
	}
	for (int32 index = 0; index < lines.Num(); ++index)
	{
		if (index == entries->GetChildrenCount())
		{
			entries->AddChild(WidgetTree->ConstructWidget<UTextBlock>());
		}
		CastChecked<UTextBlock>(entries->GetChildAt(index))->SetText(FText::FromString(lines[index]));
	}
}
