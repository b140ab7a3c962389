#include "SampleStateDisplay.h"

#include "Blueprint/WidgetTree.h"
#include "BuildGun/QPBuildGun.h"
#include "Buildables/QPBuildable.h"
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
#include "Vehicles/QPVehicle.h"

static FString TellState(const UObject& thing)
{
	return thing.Implements<USampleStateInterface>() ? ISampleStateInterface::Execute_TellState(&thing) : FString();
}

/** "Rifle: Round 3 of 5", "Rifle", or nothing. */
static FString Join(const FString& name, const FString& state)
{
	return name.IsEmpty() || state.IsEmpty() ? name + state : name + TEXT(": ") + state;
}

/** Why nothing moves any more. Whole steps, or it would be a new line each second. */
static FString TellSilence(const UWorld& world)
{
	constexpr int32 Step = 5;
	const UNetDriver* const driver = world.GetNetDriver();
	const UNetConnection* const host = driver ? driver->ServerConnection : nullptr;
	const int32 seconds = host ? int32(host->GetSilence()) / Step * Step : 0;
	return seconds > 0 ? FString::Printf(TEXT("Nothing was heard of the host for %d seconds"), seconds) : FString();
}

/**
 * A building, or a car at its platform, as far as eyes can read. Whether the player can reach it, or use it, does not matter. Trucks and
 * engines tell their state to whoever drives them.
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
	const AActor* const thing = FindThing(hit);
	return thing && (thing->IsA<AQPBuildable>() || thing->IsA<AQPFreightWagon>()) ? thing : nullptr;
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
		// On foot another display tells that.
		lines.Add(FString::Printf(TEXT("Your health: %d"), FMath::CeilToInt(100 * body.GetHealthPercentage())));
	}
	if (const FString state = TellState(body); !state.IsEmpty())
	{
		lines.Add(state);
	}
	for (const AQPEquipment* const equipment : body.GetActiveEquipments())
	{
		// What comes with a new body is in its hands a frame later.
		if (!equipment || equipment->GetInstigatorCharacter() != &body)
		{
			continue;
		}
		// What lies in no slot is always there, and only worth a word while it has something to say.
		const bool isSlotted = body.GetEquipmentInSlot(equipment->mEquipmentSlot) == equipment;
		const TSubclassOf<UQPItemDescriptor> item =
			isSlotted ? body.GetActiveEquipmentItem(equipment->mEquipmentSlot).GetItemClass() : nullptr;
		// The build gun is in the hands, too, while their own tool waits.
		const bool isOfItem = item && equipment->IsA(UQPEquipmentDescriptor::GetEquipmentClass(item.Get()));
		const FString line = Join(isOfItem ? UQPItemDescriptor::GetItemName(item).ToString() : FString(), TellState(*equipment));
		if (!line.IsEmpty())
		{
			lines.Add(line);
		}
	}
	const AActor* const thing = FindThingInView(*GetOwningPlayer(), body);
	if (const FString state = thing ? TellState(*thing) : FString(); !state.IsEmpty())
	{
		lines.Add(Join(GetThingName(*thing), state));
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
