#pragma once

#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/NetConnection.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Progression/QPGamePhase.h"
#include "SampleContent.h"
#include "SampleProgressRequests.h"
#include "SampleRequests.h"
#include "Storage/QPBuildableStorage.h"

/** Makes each phase cost only a few parts until the end of the scope. The real costs would take a factory an hour. */
class FCheapPhases
{
public:
	FCheapPhases()
	{
		const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		const TSubclassOf<UQPItemDescriptor> frame = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_PlateFrame"));
		const TArray<FItemAmount> prices[] = {{}, {{plate, 20}}, {{frame, 5}, {plate, 10}}, {{frame, 10}, {plate, 20}}};
		for (int32 index = 0; index < int32(std::size(prices)); ++index)
		{
			Prices.Add(Exchange(Phases[index]->mCosts, prices[index]));
		}
	}
	~FCheapPhases()
	{
		for (int32 index = 0; index < Prices.Num(); ++index)
		{
			Phases[index]->mCosts = Prices[index];
		}
	}
	FCheapPhases(const FCheapPhases&) = delete;

private:
	const TArray<UQPGamePhase*> Phases = UQPGamePhase::GetAllGamePhaseAssetsSorted();
	TArray<TArray<FItemAmount>> Prices;
};

/** Ann and Ben unlock things with requests at buildings. Buildings need no power. */
class FProgressingPlayersTest : public FJoinedPlayersTest
{
protected:
	FProgressingPlayersTest()
	{
		Bench.Server->GetGameState<AQPGameState>()->SetCheatNoPower(true);
		for (const FNetMachine* const client : {&Ann, &Ben})
		{
			EXPECT_TRUE(
				Bench.StepUntil([&] { return USampleRequests::Get<USampleProgressRequests>(GetBody(*client)) != nullptr; }));
		}
	}

	template <typename T>
	T* Build(const TCHAR* path, const FVector& place) const
	{
		return CastChecked<T>(UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
			LoadSample<AQPBuildable>(path), FTransform(place), Bench.Server));
	}
	/** Connects a container with these items to an input of the building. */
	void Feed(const AQPBuildableFactory& building, int32 input, const TCHAR* item, int32 count) const
	{
		AQPBuildableStorage* const container =
			Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), building.GetActorLocation() - FVector(2000, 0, 0));
		container->GetStorageInventory()->AddStack(FInventoryStack(count, LoadSample<UQPItemDescriptor>(item)));
		building.GetConnectionComponents()[input]->SetConnection(
			*container->GetConnectionComponents().FindByPredicate([](UQPFactoryConnectionComponent* output)
				{ return output->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT; }));
	}
	AQPCharacterPlayer* OnServer(const FNetMachine& client) const
	{
		return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
	}
	USampleProgressRequests& Ask(const FNetMachine& client) const
	{
		return *USampleRequests::Get<USampleProgressRequests>(GetBody(client));
	}
	USampleProgressRequests& Open(const FNetMachine& client, AActor* thing)
	{
		const FBox box = thing->GetComponentsBoundingBox();
		OnServer(client)->SetActorLocation(
			FVector(box.Min.X - 100, thing->GetActorLocation().Y + (&client == &Ann ? -100 : 100), 100));
		USampleRequests* const requests = USampleRequests::Get(GetBody(client));
		EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(client, thing) != nullptr; }));
		Bench.Step(8);
		requests->Server_Open(Bench.FindCopy(client, thing));
		EXPECT_TRUE(Bench.StepUntil([&] { return requests->GetOpened() == Bench.FindCopy(client, thing); }));
		return Ask(client);
	}

	const FCheapPhases CheapPhases;
	FNetMachine& Ann = Join(TEXT("Ann"));
	FNetMachine& Ben = Join(TEXT("Ben"));
};
