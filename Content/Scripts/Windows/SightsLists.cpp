// List entries for the windows of capsules and radar towers.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Environment/QPBuildableRadarTower.h"
#include "Environment/QPDropPod.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "ListEntries.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "SampleCapsuleRequests.h"
#include "SampleListWindow.h"

namespace
{
	FString TellPrice(const AQPDropPod& capsule)
	{
		const FQPDropPodUnlockCost cost = capsule.GetUnlockCost();
		switch (cost.CostType)
		{
		case EQPDropPodUnlockCostType::Item:
			return TEXT("To open it, you need ") + TellItems({cost.ItemCost});
		case EQPDropPodUnlockCostType::Power:
			return FString::Printf(TEXT("To open it, connect it to a power line with %.0f MW"), cost.PowerConsumption);
		default:
			return TEXT("Is not locked");
		}
	}

	void ListCapsule(USampleListWindow* window)
	{
		AQPDropPod* const capsule = window->GetThing<AQPDropPod>();
		if (!capsule)
		{
			return;
		}
		if (!capsule->HasBeenOpened())
		{
			TArray<USampleListWindow::FButton> buttons;
			if (capsule->CanPlayerOpen(window->GetBody()))
			{
				buttons.Add({TEXT("Open capsule"), [=] { window->Ask<USampleCapsuleRequests>()->Server_OpenCapsule(); }});
			}
			window->Add(TellPrice(*capsule), buttons);
			if (capsule->GetUnlockCost().CostType == EQPDropPodUnlockCostType::Power)
			{
				ListGrid(*window, *capsule);
			}
			return;
		}
		if (capsule->HasBeenLooted())
		{
			window->Add(
				TEXT("Is empty"), {{TEXT("Clear away"), [=] { window->Ask<USampleCapsuleRequests>()->Server_ClearAway(); }}});
		}
		ListItems(*window, capsule->GetLootInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
	}
	const FScriptBodyRegistration Capsule(TEXT("Capsule.List"), MakeScriptBody(&ListCapsule));

	void ListRadar(AQPBuildableRadarTower* tower, USampleListWindow* window)
	{
		const UQPRadarTowerRepresentation* const found = tower->FindRadarTowerRepresentation();
		if (!found || !tower->IsProducing())
		{
			window->Add(TEXT("Finds things around it when it works"));
			return;
		}
		TArray<FScanObjectPair> signals;
		found->GetFoundWeakSignals(signals);
		for (const FScanObjectPair& signal : signals)
		{
			window->Add(FString::Printf(TEXT("%s: %d nearby"), *GetItemName(signal.ItemDescriptor), signal.NumActorsFound));
		}
		TArray<TSubclassOf<UQPItemDescriptor>> kinds;
		found->GetFoundFauna(kinds);
		found->GetFoundFlora(kinds);
		for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
		{
			window->Add(GetItemName(kind));
		}
		if (signals.IsEmpty() && kinds.IsEmpty())
		{
			window->Add(TEXT("There is nothing to find nearby"));
		}
	}
	const FScriptBodyRegistration Radar(TEXT("Radar.ListSettings"), MakeScriptBody(&ListRadar));

	const FScriptBodyRegistration Height(TEXT("Radar.GetHeight"), MakeScriptBody([](AQPBuildableRadarTower*) { return 1200.f; }));
	const FScriptBodyRegistration Color(
		TEXT("Radar.GetColor"), MakeScriptBody([](AQPBuildableRadarTower*) { return FLinearColor::White; }));
	const FScriptBodyRegistration Text(
		TEXT("Radar.GetText"), MakeScriptBody([](AQPBuildableRadarTower* self) { return self->mDisplayName; }));
}
