// List entries for the windows of progression: terminal, research desk, exchange sink, voucher shop and delivery tower.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPHardDriveSettings.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSettings.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "Progression/QPUnlocks.h"
#include "SampleListWindow.h"
#include "SampleNewsDisplay.h"
#include "SampleProgressRequests.h"

#include <limits>

namespace
{
	FString GetName(TSubclassOf<UQPSchematic> schematic)
	{
		return UQPSchematic::GetSchematicDisplayName(schematic).ToString();
	}

	/** Returns the time in minutes, rounded up. With seconds, the text on the screen would change too often. */
	FString TellMinutes(float seconds)
	{
		// Clients only estimate the server's time. Without this tolerance, the text could begin with one minute too many.
		constexpr float Tolerance = 0.5f;
		const int32 minutes = FMath::Max(FMath::CeilToInt((seconds - Tolerance) / 60.f), 1);
		return minutes == 1 ? FString(TEXT("1 minute")) : FString::Printf(TEXT("%d minutes"), minutes);
	}

	int32 CountItems(const TArray<FItemAmount>& items)
	{
		int32 count = 0;
		for (const FItemAmount& item : items)
		{
			count += item.Amount;
		}
		return count;
	}
	/** Example: "Satchels: Unlocks three inventory slots. Cost: 30 Iron Plate" */
	FString TellOffer(const USampleListWindow& window, TSubclassOf<UQPSchematic> schematic, TArray<FItemAmount> price,
		bool isTakenFromPockets = false)
	{
		FString description = UQPSchematic::GetSchematicDescription(schematic).ToString();
		description.RemoveFromEnd(TEXT("."));
		price.RemoveAll([](const FItemAmount& item) { return item.Amount <= 0; });
		const bool isBegun = CountItems(price) < CountItems(UQPSchematic::GetCost(schematic));
		const FString left = price.IsEmpty() ? FString(TEXT("nothing")) : TellPrice(price, *window.GetBody(), isTakenFromPockets);
		return FString::Printf(TEXT("%s%s%s. %s"), *GetName(schematic), description.IsEmpty() ? TEXT("") : TEXT(": "),
			*description,
			!isBegun          ? *(TEXT("Cost: ") + left)
			: price.IsEmpty() ? TEXT("Paid. To unlock it, choose it and send the ship")
							  : *(TEXT("Partly paid. Missing: ") + left));
	}

	/** Returns a button that adds the schematic to the player's shopping list or removes it. */
	USampleListWindow::FButton MakeWishButton(const USampleListWindow* window, TSubclassOf<UQPSchematic> schematic)
	{
		UQPShoppingListComponent* const list = UQPShoppingListComponent::GetShoppingListComponent(window->GetOwningPlayer());
		const auto find = [=]
		{
			bool isThere = false;
			return list ? list->GetShoppingListObjectFromClass(schematic, isThere) : nullptr;
		};
		return {(find() ? TEXT("Remove wish for ") : TEXT("Wish for ")) + GetName(schematic), [=]
			{
				if (UQPShoppingListObject* const wish = find())
				{
					wish->ClearAmount();
				}
				else if (list)
				{
					NewObject<UQPShoppingListObject_Class>(list)->Init(schematic, 1);
				}
			}};
	}

	// Buying milestones at the terminal, which is possible only while the ship is there

	/** Returns a button that calls `ask`. While the ship is away, the button shows the time until its return instead. */
	USampleListWindow::FButton MakeShipButton(const USampleListWindow* window, const AQPSchematicManager& manager,
		const FString& caption, const TFunction<void(USampleProgressRequests&)>& ask)
	{
		return {caption, [=, self = &manager]
			{
				self->IsShipAtTradingPost() ? ask(*window->Ask<USampleProgressRequests>())
											: USampleNewsDisplay::Tell(window->GetOwningPlayer(),
												  FString::Printf(TEXT("\"%s\" has to wait until the ship returns, within %s"),
													  *caption, *TellMinutes(self->GetTimeUntilShipReturn())));
			}};
	}

	/** Pays as much as possible with the items in the pockets and in the shared storage. */
	void Pay(const USampleListWindow& window, USampleProgressRequests& server, TSubclassOf<UQPSchematic> schematic,
		const TArray<FItemAmount>& left)
	{
		TellWhatIsMissing(window, GetName(schematic), left, false, true);
		server.Server_PaySchematic(schematic);
	}

	void ListMilestone(USampleListWindow* window, const AQPSchematicManager& manager, TSubclassOf<UQPSchematic> milestone)
	{
		const TArray<FItemAmount> left = manager.GetRemainingCostFor(milestone);
		const FString name = GetName(milestone);
		const auto makeButton = [&](const FString& caption, const TFunction<void(USampleProgressRequests&)>& ask)
		{ return MakeShipButton(window, manager, caption, ask); };
		if (UQPSchematic::GetUnlocks(milestone).IsEmpty())
		{
			window->Add(name + TEXT(": not available yet"));
			return;
		}
		const USampleListWindow::FButton choose = makeButton(
			TEXT("Choose ") + name, [=](USampleProgressRequests& server) { server.Server_ChooseMilestone(milestone); });
		if (manager.GetActiveSchematic() != milestone)
		{
			window->Add(TellOffer(*window, milestone, left), {choose, MakeWishButton(window, milestone)});
		}
		else if (!manager.IsSchematicPaidOff(milestone))
		{
			window->Add(TEXT("Chosen: ") + TellOffer(*window, milestone, left),
				{makeButton(TEXT("Pay ") + name, [=](USampleProgressRequests& server) { Pay(*window, server, milestone, left); }),
					// Still there, because another player may have chosen the milestone just before.
					choose, MakeWishButton(window, milestone)});
		}
		else
		{
			window->Add(name + TEXT(" is paid. Send the ship to unlock it. Each flight unlocks one milestone"),
				{makeButton(TEXT("Send ship"), [](USampleProgressRequests& server) { server.Server_LaunchShip(); })});
		}
	}

	/** Lists the milestones of locked tiers. Returns false if there are none. */
	bool ListLaterTiers(USampleListWindow* window, const AQPSchematicManager& manager)
	{
		bool hasLater = false;
		const int32 last = FMath::Min(manager.GetHighestAvailableTechTier(), manager.GetMaxAllowedTechTier());
		for (int32 tier = 1; tier <= last; ++tier)
		{
			TArray<TSubclassOf<UQPSchematic>> milestones;
			manager.GetHubSchematicsForTier(tier, milestones);
			// Leaves out milestones that players already have.
			milestones.RemoveAll(
				[&manager](TSubclassOf<UQPSchematic> milestone) { return manager.IsSchematicPurchased(milestone); });
			if (manager.IsTechTierLocked(tier) && !milestones.IsEmpty())
			{
				hasLater = true;
				window->Add(
					FString::Printf(TEXT("Later, in tier %d: %s"), tier, *FString::JoinBy(milestones, TEXT(", "), &GetName)));
			}
		}
		return hasLater;
	}

	void ListTerminal(USampleListWindow* window)
	{
		const AQPSchematicManager* const manager = AQPSchematicManager::Get(window->GetBody());
		if (!manager)
		{
			return;
		}
		TArray<TSubclassOf<UQPSchematic>> offers;
		manager->GetAvailableNonPurchasedSchematicsOfTypes({ESchematicType::EST_Tutorial}, offers);
		UQPSchematic::SortByMenuPriority(offers);
		const bool hasUpgrades = !offers.IsEmpty();
		for (const TSubclassOf<UQPSchematic>& upgrade : offers)
		{
			const TArray<FItemAmount> left = manager->GetRemainingCostFor(upgrade);
			window->Add(TellOffer(*window, upgrade, left),
				{{TEXT("Buy ") + GetName(upgrade), [=] { Pay(*window, *window->Ask<USampleProgressRequests>(), upgrade, left); },
					 USampleListWindow::EFocus::Closes},
					MakeWishButton(window, upgrade)});
		}
		if (!manager->IsShipAtTradingPost())
		{
			window->Add(TEXT("The ship is on its way. You can choose and pay milestones again when it returns, within ") +
						TellMinutes(manager->GetTimeUntilShipReturn()));
		}
		manager->GetAvailableNonPurchasedSchematicsOfTypes({ESchematicType::EST_Milestone}, offers);
		UQPSchematic::SortByMenuPriority(offers);
		for (const TSubclassOf<UQPSchematic>& milestone : offers)
		{
			if (!manager->IsTechTierLocked(UQPSchematic::GetTechTier(milestone)))
			{
				ListMilestone(window, *manager, milestone);
			}
		}
		if (!ListLaterTiers(window, *manager) && offers.IsEmpty() && !hasUpgrades)
		{
			window->Add(TEXT("You have bought everything that the terminal offers"));
		}
	}

	// Research desk

	bool IsOpenToResearch(TSubclassOf<UQPSchematic> schematic, UWorld* world)
	{
		const ESchematicState state = UQPSchematic::GetSchematicState(schematic, world);
		// Hard drives can be researched again and again.
		const bool isAgain =
			state == ESchematicState::ESS_Purchased && UQPSchematic::GetType(schematic) == ESchematicType::EST_HardDrive;
		return state == ESchematicState::ESS_Available || isAgain;
	}

	void ListResearch(USampleListWindow* window, AQPResearchManager* manager, TSubclassOf<UQPSchematic> schematic,
		TSubclassOf<UQPResearchTree> tree)
	{
		APlayerController* const player = window->GetOwningPlayer();
		const FString name = GetName(schematic);
		if (manager->IsResearchComplete(schematic))
		{
			window->Add(
				name + TEXT(" is finished"), {{TEXT("Claim ") + name, [=] { manager->ClaimResearchResults(player, schematic); },
												 USampleListWindow::EFocus::Closes}});
		}
		else if (manager->IsResearchBeingConducted(schematic))
		{
			window->Add(name + TEXT(" is in progress. It is finished within ") +
						TellMinutes(manager->GetOngoingResearchTimeLeft(schematic)));
		}
		else if (IsOpenToResearch(schematic, window->GetWorld()) && !manager->CanResearchBeInitiated(schematic))
		{
			const bool isDrive = UQPSchematic::GetType(schematic) == ESchematicType::EST_HardDrive;
			TArray<TSubclassOf<UQPSchematic>> finished;
			manager->GetAllCompletedResearch(finished);
			window->Add(
				name + (isDrive                 ? FString(TEXT(" has no new recipes for you"))
						   : finished.IsEmpty() ? FString(TEXT(" has to wait until the current research is finished and claimed"))
												: TEXT(" has to wait until you claim ") + GetName(finished[0])));
		}
		else if (IsOpenToResearch(schematic, window->GetWorld()))
		{
			window->Add(TellOffer(*window, schematic, UQPSchematic::GetCost(schematic), true),
				{{TEXT("Research ") + name, [=]
					{
						TellWhatIsMissing(*window, name, UQPSchematic::GetCost(schematic), true);
						manager->InitiateResearch(player, schematic, tree);
					}}});
		}
	}

	/** Example: "Bolted Frames: 1 Plate Frame out of 1 Iron Plate, 10 Iron Screw" */
	FString TellRecipesOf(TSubclassOf<UQPSchematic> schematic)
	{
		TArray<FString> recipes;
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			if (const UQPUnlockRecipe* const unlocked = Cast<UQPUnlockRecipe>(unlock))
			{
				recipes.Add(FString::JoinBy(unlocked->GetRecipesToUnlock(), TEXT(" and "), &TellRecipe));
			}
		}
		return GetName(schematic) + TEXT(": ") + FString::Join(recipes, TEXT(" and "));
	}

	void ListDesk(USampleListWindow* window)
	{
		AQPResearchManager* const manager = AQPResearchManager::Get(window->GetBody());
		if (!manager)
		{
			return;
		}
		TArray<TSubclassOf<UQPResearchTree>> trees;
		manager->GetAllResearchTrees(trees);
		for (const TSubclassOf<UQPResearchTree>& tree : trees)
		{
			for (const UQPResearchTreeNode* const node :
				manager->IsResesearchTreeUnlocked(tree) ? UQPResearchTree::GetNodes(tree) : TArray<UQPResearchTreeNode*>())
			{
				ListResearch(window, manager, node->GetNodeSchematic(), tree);
			}
		}
		ListResearch(window, manager, UQPHardDriveSettings::GetHardDriveResearchSchematic(), nullptr);

		// Each researched hard drive offers several schematics, of which the players keep one.
		APlayerController* const player = window->GetOwningPlayer();
		TArray<UQPHardDrive*> drives;
		manager->GetUnclaimedHardDrives(drives);
		for (UQPHardDrive* const drive : drives)
		{
			TArray<TSubclassOf<UQPSchematic>> choices;
			drive->GetSchematics(choices);
			TArray<USampleListWindow::FButton> buttons;
			for (const TSubclassOf<UQPSchematic>& choice : choices)
			{
				buttons.Add({TEXT("Keep ") + GetName(choice), [=] { drive->ClaimSchematic(player, choice); },
					USampleListWindow::EFocus::Closes});
			}
			if (drive->HasReroll() && drive->CanReroll())
			{
				buttons.Add({TEXT("Show others"), [=] { drive->Reroll(player); }, USampleListWindow::EFocus::Closes});
			}
			window->Add(
				TEXT("Choose one recipe from the data disk. ") + FString::JoinBy(choices, TEXT(". "), &TellRecipesOf), buttons);
		}
	}

	// The sink, which gives vouchers for items, and the voucher shop

	/** Lists the points that all sinks together received in each of the last minutes. */
	void ListHistory(USampleListWindow& window, const AQPResourceSinkSubsystem& points)
	{
		for (const auto& [track, items] :
			{TPair<EResourceSinkTrack, const TCHAR*>(EResourceSinkTrack::RST_Default, TEXT("normal items")),
				{EResourceSinkTrack::RST_Exploration, TEXT("finds")}})
		{
			const TArray<int32> minutes = points.GetGlobalPointHistory(track);
			window.Add(FString::Printf(
				TEXT("Points for %s in each of the last %d minutes: %s. Points until the next voucher: %lld"), items,
				minutes.Num(), *FString::JoinBy(minutes, TEXT(", "), [](int32 minute) { return FString::FromInt(minute); }),
				points.GetNumPointsToNextCoupon(track)));
		}
	}

	void ListSink(USampleListWindow* window)
	{
		AQPBuildableResourceSink* const sink = window->GetThing<AQPBuildableResourceSink>();
		const AQPResourceSinkSubsystem* const points = AQPResourceSinkSubsystem::Get(window->GetBody());
		if (!sink || !points)
		{
			return;
		}
		const int32 numCoupons = points->GetNumCoupons();
		const bool hasRoom =
			sink->GetCouponInventory()->HasEnoughSpaceForStack(FInventoryStack(1, UQPResourceSinkSettings::GetCouponClass()));
		TArray<USampleListWindow::FButton> buttons;
		if (numCoupons > 0 && hasRoom)
		{
			buttons.Add(
				{TEXT("Print vouchers"), [=] { window->Ask<USampleProgressRequests>()->Server_ClaimCoupons(numCoupons); }});
		}
		window->Add(
			FString::Printf(TEXT("%d vouchers are ready. Bring items that you do not need to the sink by belt"), numCoupons),
			buttons);
		if (!sink->GetCouponInventory()->IsEmpty())
		{
			window->Add(hasRoom ? TEXT("Take the printed vouchers, and buy things with them at a voucher shop")
								: TEXT("Take these vouchers first to print more"));
		}
		TArray<FInventoryStack> stacks;
		window->GetBody()->GetInventory()->GetInventoryStacks(stacks);
		TArray<FString> prices;
		for (const FInventoryStack& stack : stacks)
		{
			const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
			const int32 price = points->GetResourceSinkPointsForItem(item);
			if (price > 0)
			{
				prices.AddUnique(FString::Printf(TEXT("%s %d"), *GetItemName(item), price));
			}
		}
		ListHistory(*window, *points);
		if (!prices.IsEmpty())
		{
			window->Add(TEXT("Points for each item in your inventory: ") + FString::Join(prices, TEXT(", ")));
		}
		ListGrid(*window, *sink);
		ListItems(*window, sink->GetCouponInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
	}

	void ListShop(USampleListWindow* window)
	{
		const AQPBuildableResourceSinkShop* const shop = window->GetThing<AQPBuildableResourceSinkShop>();
		const AQPSchematicManager* const manager = AQPSchematicManager::Get(window->GetBody());
		if (!shop || !manager)
		{
			return;
		}
		TArray<TSubclassOf<UQPSchematic>> offers;
		manager->GetAvailableSchematicsOfTypes({ESchematicType::EST_ResourceSink}, offers);
		UQPSchematic::SortByMenuPriority(offers);
		for (const TSubclassOf<UQPSchematic>& offer : offers)
		{
			if (!manager->IsSchematicPurchased(offer, window->GetOwningPlayer()) || UQPSchematic::IsRepeatPurchasesAllowed(offer))
			{
				const bool hasRoom = shop->CanInventoryFitPlannedPurchase({offer});
				window->Add(TellOffer(*window, offer, UQPSchematic::GetCost(offer), true) +
								(hasRoom ? TEXT("") : TEXT(". First take what you bought before, to make room")),
					{{TEXT("Buy ") + GetName(offer), [=]
						{
							TellWhatIsMissing(*window, GetName(offer), UQPSchematic::GetCost(offer), true);
							window->Ask<USampleProgressRequests>()->Server_BuyInShop({offer});
						}}});
			}
		}
		ListItems(*window, shop->GetShopInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
	}

	// Delivery tower

	/** Lists the needed items that the player carries. They go directly into the delivery, because the tower has only few slots. */
	void ListDeliveries(USampleListWindow& window, const AQPGamePhaseManager& phases)
	{
		for (const FItemAmount& part : GetMissingParts(phases))
		{
			const TSubclassOf<UQPItemDescriptor> item = part.ItemClass;
			const int32 carried = window.GetBody()->GetInventory()->GetNumItems(item);
			const auto makeButton = [&](const TCHAR* verb, int32 most)
			{
				return USampleListWindow::FButton{verb + GetItemName(item),
					[=, &window] { window.Ask<USampleProgressRequests>()->Server_Deliver(item, most); }};
			};
			TArray<USampleListWindow::FButton> buttons = {makeButton(TEXT("Deliver "), std::numeric_limits<int32>::max())};
			if (carried > 1)
			{
				buttons.Add(makeButton(TEXT("Deliver half of "), carried / 2));
			}
			if (carried > 0)
			{
				window.Add(TellAmount(item, carried), buttons);
			}
		}
	}

	void ListTower(USampleListWindow* window)
	{
		AQPBuildableSpaceElevator* const tower = window->GetThing<AQPBuildableSpaceElevator>();
		const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(window->GetBody());
		const UQPGamePhase* const next = phases ? phases->GetTargetGamePhase() : nullptr;
		if (!tower || !phases)
		{
			return;
		}
		const FString name = next ? next->mDisplayName.ToString() : FString();
		if (!next)
		{
			window->Add(TEXT("All deliveries are done. This was the last phase"));
		}
		else if (tower->GetSpaceElevatorState() == ESpaceElevatorState::ESES_Send)
		{
			window->Add(FString::Printf(TEXT("The delivery for \"%s\" is on its way"), *name));
		}
		else if (tower->IsReadyToUpgrade())
		{
			window->Add(FString::Printf(TEXT("All items for \"%s\" are there. Additional items count for the next phase"), *name),
				{{TEXT("Send delivery"), [=] { window->Ask<USampleProgressRequests>()->Server_SendDelivery(); }}});
		}
		else
		{
			window->Add(FString::Printf(
				TEXT("The delivery for the next phase, \"%s\", still needs %s"), *name, *TellItems(GetMissingParts(*phases))));
			ListDeliveries(*window, *phases);
		}
		ListItems(*window, tower->GetInputInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
	}

	const FScriptBodyRegistration Terminal(TEXT("Terminal.List"), MakeScriptBody(&ListTerminal));
	const FScriptBodyRegistration Desk(TEXT("Desk.List"), MakeScriptBody(&ListDesk));
	const FScriptBodyRegistration Sink(TEXT("Sink.List"), MakeScriptBody(&ListSink));
	const FScriptBodyRegistration Shop(TEXT("Shop.List"), MakeScriptBody(&ListShop));
	const FScriptBodyRegistration Tower(TEXT("Tower.List"), MakeScriptBody(&ListTower));
}
