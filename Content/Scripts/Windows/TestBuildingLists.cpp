// What the windows of buildings offer that make and swallow things without end.

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPBuildableCheatFluidSink.h"
#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Cheats/QPBuildableCheatItemSink.h"
#include "Cheats/QPBuildableCheatItemSpawner.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"

namespace
{
	void Offer(USampleListWindow* window, TSubclassOf<UQPItemDescriptor> item)
	{
		const FString name = GetItemName(item);
		window->Add(name, {{TEXT("Give ") + name, [=] { window->Ask<USampleMachineRequests>()->Server_SetSource(item); }}});
	}

	/** What the player has with them. */
	void OfferItems(USampleListWindow* window)
	{
		TArray<FInventoryStack> stacks;
		window->GetBody()->GetInventory()->GetInventoryStacks(stacks);
		TSet<UClass*> kinds;
		for (const FInventoryStack& stack : stacks)
		{
			const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
			if (!kinds.Contains(item))
			{
				kinds.Add(item);
				Offer(window, item);
			}
		}
	}

	void OfferFluids(USampleListWindow* window)
	{
		for (const TCHAR* const fluid : {TEXT("Desc_Water"), TEXT("Desc_LiquidFuel"), TEXT("Desc_Nitrogen")})
		{
			Offer(window, LoadSample<UQPItemDescriptor>(TEXT("Items"), fluid));
		}
	}

	void ListTestBuilding(USampleListWindow* window)
	{
		const auto tell = [window](const TCHAR* what, float amount, const TCHAR* unit)
		{ window->Add(FString::Printf(TEXT("%s %.1f %s"), what, amount, unit)); };
		if (const auto* const source = window->GetThing<AQPBuildableCheatItemSpawner>())
		{
			tell(TEXT("Gave"), float(source->GetTotalItemsSpawned()), TEXT("items"));
			OfferItems(window);
		}
		else if (const auto* const sink = window->GetThing<AQPBuildableCheatItemSink>())
		{
			tell(TEXT("Took"), float(sink->GetTotalItemsSunk()), TEXT("items"));
		}
		else if (const auto* const spring = window->GetThing<AQPBuildableCheatFluidSpawner>())
		{
			tell(TEXT("Gives"), spring->GetMeasuredSpawnRate(), TEXT("cubic metres a second"));
			OfferFluids(window);
		}
		else if (const auto* const drain = window->GetThing<AQPBuildableCheatFluidSink>())
		{
			tell(TEXT("Takes"), drain->GetMeasuredSinkRate(), TEXT("cubic metres a second"));
		}
	}

	const FScriptBodyRegistration TestBuildings(TEXT("TestBuilding.List"), MakeScriptBody(&ListTestBuilding));
}
