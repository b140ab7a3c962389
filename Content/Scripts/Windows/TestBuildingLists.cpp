// List entries for the windows of test buildings, which create or destroy any amount of items.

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
#include "SampleTestBuildingRequests.h"

namespace
{
	constexpr float SecondsPerMinute = 60.f;

	USampleTestBuildingRequests* Ask(const USampleListWindow& window)
	{
		return window.Ask<USampleTestBuildingRequests>();
	}

	FString TellFlow(float cubicMetersPerSecond)
	{
		return FString::Printf(TEXT("%.0f m³ per minute"), cubicMetersPerSecond * SecondsPerMinute);
	}

	void OfferSource(
		USampleListWindow& window, TSubclassOf<UQPItemDescriptor> present, const TArray<TSubclassOf<UQPItemDescriptor>>& others)
	{
		if (present)
		{
			window.Add(TEXT("Gives ") + GetItemName(present),
				{{TEXT("Give nothing"), [&window] { Ask(window)->Server_SetSource(nullptr); }}});
		}
		for (const TSubclassOf<UQPItemDescriptor>& item : others)
		{
			if (item != present)
			{
				const FString name = GetItemName(item);
				window.Add(name, {{TEXT("Give ") + name, [=, &window] { Ask(window)->Server_SetSource(item); }}});
			}
		}
	}

	/** Returns the kinds of items in the player's inventory. */
	TArray<TSubclassOf<UQPItemDescriptor>> FindItems(const USampleListWindow& window)
	{
		TArray<FInventoryStack> stacks;
		window.GetBody()->GetInventory()->GetInventoryStacks(stacks);
		TArray<TSubclassOf<UQPItemDescriptor>> items;
		for (const FInventoryStack& stack : stacks)
		{
			items.AddUnique(stack.Item.GetItemClass());
		}
		return items;
	}

	TArray<TSubclassOf<UQPItemDescriptor>> FindFluids()
	{
		TArray<TSubclassOf<UQPItemDescriptor>> fluids;
		for (const TCHAR* const fluid : {TEXT("Desc_Water"), TEXT("Desc_LiquidFuel"), TEXT("Desc_Nitrogen")})
		{
			fluids.Add(LoadSample<UQPItemDescriptor>(TEXT("Items"), fluid));
		}
		return fluids;
	}

	/** Lists the rate limit. `rate` is in items or cubic meters per minute. */
	void OfferRate(USampleListWindow& window, const TCHAR* unit, float rate)
	{
		AddNumber(window,
			rate > 0 ? FString::Printf(TEXT("At most %.0f %s per minute"), rate, unit) : FString(TEXT("As fast as possible")),
			TEXT("Set rate"), rate, [&window](float wanted) { Ask(window)->Server_SetRate(wanted); });
	}

	void OfferSwitch(USampleListWindow& window, const FString& state, bool isEnabled)
	{
		window.Add(isEnabled ? state : FString(TEXT("Off")),
			{{isEnabled ? TEXT("Turn off") : TEXT("Turn on"), [=, &window] { Ask(window)->Server_SetEnabled(!isEnabled); }}});
	}

	void OfferPressure(USampleListWindow& window, const TCHAR* text, float pressure)
	{
		AddNumber(window, FString::Printf(text, pressure), TEXT("Set pressure"), pressure,
			[&window](float wanted) { Ask(window)->Server_SetPressure(wanted); });
	}

	void ListTestBuilding(USampleListWindow* window)
	{
		const auto tellItems = [window](const TCHAR* what, int32 amount, float perSecond)
		{
			window->Add(FString::Printf(
				TEXT("%s %d items, and %.0f in the last full minute"), what, amount, perSecond * SecondsPerMinute));
		};
		if (const auto* const source = window->GetThing<AQPBuildableCheatItemSpawner>())
		{
			tellItems(TEXT("Gave"), source->GetTotalItemsSpawned(), source->GetCurrentItemRate());
			OfferRate(*window, TEXT("items"), source->GetItemRateLimit());
			OfferSource(*window, source->GetItemDescriptor(), FindItems(*window));
		}
		else if (const auto* const sink = window->GetThing<AQPBuildableCheatItemSink>())
		{
			tellItems(TEXT("Took"), sink->GetTotalItemsSunk(), sink->GetItemSinkRate());
		}
		else if (const auto* const spring = window->GetThing<AQPBuildableCheatFluidSpawner>())
		{
			OfferSwitch(*window, TEXT("Gives ") + TellFlow(spring->GetMeasuredSpawnRate()), spring->IsEnabled());
			OfferRate(*window, TEXT("m³"), spring->GetSpawnRate() * SecondsPerMinute);
			OfferPressure(*window, TEXT("Lifts it by %.0f m"), spring->GetPressure());
			OfferSource(*window, spring->GetResourceType(), FindFluids());
		}
		else if (const auto* const drain = window->GetThing<AQPBuildableCheatFluidSink>())
		{
			OfferSwitch(*window, TEXT("Takes ") + TellFlow(drain->GetMeasuredSinkRate()), drain->IsEnabled());
			OfferRate(*window, TEXT("m³"), drain->GetSinkRate() * SecondsPerMinute);
			OfferPressure(*window, TEXT("Takes fluids only if their pressure is above %.0f m"), drain->GetMinimumPressure());
			AddNumber(*window,
				FString::Printf(TEXT("Takes fluids only if it contains more than %g m³"), drain->GetMinimumContent()),
				TEXT("Set minimum"), drain->GetMinimumContent(),
				[window](float wanted) { Ask(*window)->Server_SetMinimumContent(wanted); });
		}
	}

	const FScriptBodyRegistration TestBuildings(TEXT("TestBuilding.List"), MakeScriptBody(&ListTestBuilding));
}
