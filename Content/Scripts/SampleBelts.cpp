#include "SampleBelts.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"

AQPBuildableConveyorBelt* FSampleBelts::Replace(AQPBuildableConveyorBelt* belt, TSubclassOf<AQPBuildableConveyorBelt> type)
{
	const FTransform place = belt->GetActorTransform();
	auto* const next = belt->GetWorld()->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, place);
	*next->GetMutableSplinePointData() = belt->GetSplinePointData();
	next->GetConnection0()->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
	next->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	const auto takeOver = [](UQPFactoryConnectionComponent* from, UQPFactoryConnectionComponent* to)
	{
		UQPFactoryConnectionComponent* const partner = from->GetConnection();
		from->ClearConnection();
		if (partner)
		{
			to->SetConnection(partner);
		}
	};
	takeOver(belt->GetConnection0(), next->GetConnection0());
	takeOver(belt->GetConnection1(), next->GetConnection1());
	next->FinishSpawning(place);
	IQPDismantleInterface::Execute_Upgrade(belt, next);
	IQPDismantleInterface::Execute_Dismantle(belt);
	return next;
}

AQPBuildableConveyorAttachment* FSampleBelts::BuildInto(
	AQPBuildableConveyorBelt* belt, float offset, TSubclassOf<AQPBuildableConveyorAttachment> type)
{
	FVector location;
	FVector direction;
	belt->GetLocationAndDirectionAtOffset(offset, location, direction);
	const TArray<AQPBuildableConveyorBelt*> parts = AQPBuildableConveyorBelt::Split(belt, offset, false);
	if (parts.Num() != 2)
	{
		return nullptr;
	}
	auto* const attachment = belt->GetWorld()->SpawnActor<AQPBuildableConveyorAttachment>(type, location, direction.Rotation());
	const auto join = [attachment](const TCHAR* name, UQPFactoryConnectionComponent* end)
	{
		attachment->ForEachComponent<UQPFactoryConnectionComponent>(false,
			[&](UQPFactoryConnectionComponent* connection)
			{
				if (connection->GetName() == name)
				{
					connection->SetConnection(end);
				}
			});
	};
	join(TEXT("Input1"), parts[0]->GetConnection1());
	join(TEXT("Output1"), parts[1]->GetConnection0());
	return attachment;
}

void FSampleBelts::Remove(AQPBuildable* building, AQPCharacterPlayer* player)
{
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(building, refund, false);
	player->GetInventory()->AddStacks(refund);
	IQPDismantleInterface::Execute_Dismantle(building);
}

namespace
{
	/** What the player looks at, or the splitter nearby that is in the way. */
	AQPBuildable* FindBuilding(const AQPCharacterPlayer& player)
	{
		constexpr float Near = 400;
		TArray<AQPBuildable*> around;
		AQPBuildableSubsystem::Get(player.GetWorld())->GetNearestBuildables(around, player.GetActorLocation(), Near);
		AQPBuildable** const attachment =
			around.FindByPredicate([](const AQPBuildable* building) { return building->IsA<AQPBuildableConveyorAttachment>(); });
		return attachment ? *attachment : Cast<AQPBuildable>(player.GetBestUsableActor());
	}

	template <typename T>
	TSubclassOf<T> Find(const TCHAR* name)
	{
		return LoadClass<T>(nullptr, *FString::Printf(TEXT("/Game/Conveyors/%s.%s_C"), name, name));
	}

	void ChangeBelts(const TArray<FString>& words, UWorld* world)
	{
		const APlayerController* const controller = world ? world->GetFirstPlayerController() : nullptr;
		AQPCharacterPlayer* const player = controller ? Cast<AQPCharacterPlayer>(controller->GetPawn()) : nullptr;
		if (!player || !player->HasAuthority() || words.IsEmpty())
		{
			UE_LOG(LogTemp, Display, TEXT("For a player who hosts: Belts Faster, Slower, Splitter or Remove"));
			return;
		}
		auto* const belt = Cast<AQPBuildableConveyorBelt>(player->GetBestUsableActor());
		if (words[0] == TEXT("Remove"))
		{
			if (AQPBuildable* const building = FindBuilding(*player))
			{
				FSampleBelts::Remove(building, player);
			}
		}
		else if (belt && words[0] == TEXT("Splitter"))
		{
			const float offset = belt->FindOffsetClosestToLocation(player->GetActorLocation());
			FSampleBelts::BuildInto(belt, offset, Find<AQPBuildableConveyorAttachment>(TEXT("Build_Splitter")));
		}
		else if (belt)
		{
			const bool isFaster = words[0] == TEXT("Faster");
			FSampleBelts::Replace(
				belt, Find<AQPBuildableConveyorBelt>(isFaster ? TEXT("Build_FastBelt") : TEXT("Build_SlowBelt")));
		}
	}

	const FAutoConsoleCommandWithWorldAndArgs Belts(TEXT("Belts"),
		TEXT("Changes the belt that the player looks at: Faster, Slower, Splitter or Remove."),
		FConsoleCommandWithWorldAndArgsDelegate::CreateStatic(&ChangeBelts));
}
