// Round of two simulated players (SampleRound.h) at the base center: one player builds it, then they buy an upgrade and pay for a
// milestone together.

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	// Locations of the main building (base center) and of the player who builds it
	const FVector Center(-5500, 0, 0);
	const FVector BesideCenter(-4600, 0, 0);

	TSubclassOf<UQPSchematic> LoadSchematic(const TCHAR* name)
	{
		return LoadSample<UQPSchematic>(TEXT("Progression"), name);
	}
	TSubclassOf<UQPSchematic> GetUpgrade()
	{
		return LoadSchematic(TEXT("Upgrade_1"));
	}
	TSubclassOf<UQPSchematic> GetMilestone()
	{
		return LoadSchematic(TEXT("Milestone_Satchels"));
	}

	/** Returns the base center's terminal. Null if there is no base center. */
	const AActor* FindTerminal(const FSamplePerson& person)
	{
		return person.FindMachine<AActor>(TEXT("Building"), TEXT("Build_Terminal"));
	}
	void BuildCenter(FSamplePerson& person)
	{
		person.Build(TEXT("/Game/Building/Recipe_BaseCentre.Recipe_BaseCentre_C"), {{BesideCenter, Center}});
	}

	/** Buys an upgrade or milestone at the open terminal. Skips buttons that do not exist. */
	void PayMilestone(FSamplePerson& person, TSubclassOf<UQPSchematic> milestone)
	{
		const FString name = UQPSchematic::GetSchematicDisplayName(milestone).ToString();
		person.Click(TEXT("Buy ") + name);
		person.Click(TEXT("Choose ") + name);
		person.Click(TEXT("Pay ") + name);
	}

	/** Base class for automatic play with two simulated players: a host and a client. */
	class FSharedRound : public FSampleRound
	{
	protected:
		explicit FSharedRound(AQPPlayerController* player);
		void PlanEnd();

	private:
		/** Returns true if the upgrade and the milestone of this round are bought, and their rewards are available. */
		bool HasAllProgress() const;
		FString TellOfProgress() const;
	};

	class FHubRound : public FSharedRound
	{
	public:
		explicit FHubRound(AQPPlayerController* player);
	};
	class FHubReturnRound : public FSharedRound
	{
	public:
		explicit FHubReturnRound(AQPPlayerController* player);
	};

	/** Script in which one simulated player pays for the next available upgrade or milestone. */
	class FShoppingRound : public FSampleRound
	{
	public:
		explicit FShoppingRound(AQPPlayerController* player);
	};

	const TSampleRoundCommand<FShoppingRound> PlayShopping(
		TEXT("PlayShoppingRound"), TEXT("Lets your character buy the next thing that the terminal offers, or pay a part of it."));
	const TSampleRoundCommand<FHubRound> PlayHub(TEXT("PlayHubRound"),
		TEXT("Lets the host and one guest buy an upgrade at the base center, and pay for a milestone together."));
	const TSampleRoundCommand<FHubReturnRound> PlayHubReturn(
		TEXT("PlayHubReturnRound"), TEXT("Checks whether the host and the guest still have what they earned in PlayHubRound."));
}

FSharedRound::FSharedRound(AQPPlayerController* player) : FSampleRound(player)
{
	Steps.Add({TEXT("meets a guest, because this round takes two players"), [this]
		{
			const bool isAlone = AQPGameState::Find(Player->GetWorld())->PlayerArray.Num() < 2;
			if (isAlone && IsFirstTry())
			{
				Say(TEXT("waits for a guest: somebody has to join this game and play the same round"));
			}
			return !isAlone;
		}});
}

/** Describes the progress for the log. If replication works, the host and the client log the same text. */
FString FSharedRound::TellOfProgress() const
{
	UWorld* const world = Player->GetWorld();
	TArray<TSubclassOf<UQPSchematic>> schematics;
	AQPSchematicManager::Get(world)->GetAllPurchasedSchematics(schematics);
	TArray<FString> names;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		names.Add(schematic->GetName());
	}
	names.Sort();
	TArray<TSubclassOf<UQPRecipe>> recipes;
	AQPRecipeManager::Get(world)->GetAllAvailableRecipes(recipes);
	const auto* const center = FindMachine<AQPBuildableTradingPost>(TEXT("Building"), TEXT("Build_BaseCentre"));
	return FString::Printf(TEXT("owns %s; %d recipes, %d slots, a center of level %d"), *FString::Join(names, TEXT(", ")),
		recipes.Num(), AQPUnlockSubsystem::Get(world)->GetNumTotalInventorySlots(), center ? center->GetTradingPostLevel() : -1);
}

bool FSharedRound::HasAllProgress() const
{
	UWorld* const world = Player->GetWorld();
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(world);
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(world);
	const TSubclassOf<UQPRecipe> gained = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_FileScrews"));
	return schematics && unlocks && schematics->IsSchematicPurchased(GetUpgrade()) &&
		   schematics->IsSchematicPurchased(GetMilestone()) && AQPRecipeManager::Get(world)->IsRecipeAvailable(gained) &&
		   GetPockets()->GetSizeLinear() == unlocks->GetNumTotalInventorySlots() &&
		   FindMachine<AActor>(TEXT("Building"), TEXT("Build_BaseCentre"));
}

FHubRound::FHubRound(AQPPlayerController* player) : FSharedRound(player)
{
	const auto getManager = [this] { return AQPSchematicManager::Get(Player->GetWorld()); };

	Steps.Add({TEXT("sees the base center"), [this]
		{
			if (FindTerminal(*this))
			{
				return true;
			}
			// The player who joined first builds the base center.
			const TArray<TObjectPtr<APlayerState>>& players = AQPGameState::Find(Player->GetWorld())->PlayerArray;
			if (!players.ContainsByPredicate(
					[this](const APlayerState* other) { return other->GetPlayerId() < Player->PlayerState->GetPlayerId(); }))
			{
				BuildCenter(*this);
			}
			return false;
		}});
	Steps.Add({TEXT("opens the terminal"), [this] { return Open(FindTerminal(*this)); },
		[this] { return FString::Printf(TEXT("stands at the terminal, with %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("upgrades the base center"),
		[this, getManager]
		{
			if (IsTimeToTry())
			{
				Click(TEXT("Buy ") + UQPSchematic::GetSchematicDisplayName(GetUpgrade()).ToString());
			}
			return getManager()->IsSchematicPurchased(GetUpgrade());
		},
		[this] { return FString::Printf(TEXT("has the first upgrade, and %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("pays for a milestone"),
		[this, getManager]
		{
			if (IsTimeToTry())
			{
				PayMilestone(*this, GetMilestone());
			}
			return getManager()->IsSchematicPurchased(GetMilestone()) || getManager()->IsSchematicPaidOff(GetMilestone());
		},
		[this] { return FString::Printf(TEXT("sees that it is paid, and has %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("sees the ship leave"), [this, getManager]
		{
			if (IsTimeToTry())
			{
				Click(TEXT("Send ship"));
			}
			return getManager()->IsSchematicPurchased(GetMilestone());
		}});
	Steps.Add({TEXT("sees the ship return"), [getManager] { return getManager()->IsShipAtTradingPost(); }});
	PlanEnd();
}

FHubReturnRound::FHubReturnRound(AQPPlayerController* player) : FSharedRound(player)
{
	PlanEnd();
}

void FSharedRound::PlanEnd()
{
	Steps.Add({TEXT("has what was bought"), [this] { return HasAllProgress(); }, [this] { return TellOfProgress(); }});
	if (!Player->HasAuthority())
	{
		return;
	}
	Steps.Add({TEXT("saves the game"), [this]
		{
			Remembered = (!IsFirstTry() && Remembered) || Reads(TEXT("The game is saved"));
			// If a message is open, for example about an autosave, it has to be confirmed first.
			if (!Click(TEXT("Okay")) && !Remembered && OpenOwn(EKeys::Escape))
			{
				WriteAndClick(TEXT("Evening"), TEXT("Save"));
			}
			return Remembered && CloseWindow();
		}});
	Steps.Add({TEXT("sees the others off"), [this] { return AQPGameState::Find(Player->GetWorld())->PlayerArray.Num() == 1; }});
}

FShoppingRound::FShoppingRound(AQPPlayerController* player) : FSampleRound(player)
{
	// The steps call these functions repeatedly, because other players may buy something in the meantime.
	const auto getManager = [this] { return AQPSchematicManager::Get(Player->GetWorld()); };
	const auto listOffers = [getManager]
	{
		TArray<TSubclassOf<UQPSchematic>> offers;
		getManager()->GetAvailableNonPurchasedSchematicsOfTypes(
			{ESchematicType::EST_Tutorial, ESchematicType::EST_Milestone}, offers);
		offers.RemoveAll(
			[getManager](const TSubclassOf<UQPSchematic>& schematic)
			{
				return getManager()->IsTechTierLocked(UQPSchematic::GetTechTier(schematic)) ||
					   UQPSchematic::GetUnlocks(schematic).IsEmpty();
			});
		UQPSchematic::SortByMenuPriority(offers);
		return offers;
	};
	// Returns true if the active milestone is fully paid, so that the ship can be sent.
	const auto isReadyToSend = [getManager]
	{
		const TSubclassOf<UQPSchematic> milestone = getManager()->GetActiveSchematic();
		return milestone && getManager()->IsShipAtTradingPost() && !getManager()->IsSchematicPurchased(milestone) &&
			   getManager()->IsSchematicPaidOff(milestone);
	};
	// Returns an upgrade or milestone that this player can pay for.
	const auto findOffer = [this, getManager, listOffers]
	{
		const TArray<TSubclassOf<UQPSchematic>> offers = listOffers();
		const TSubclassOf<UQPSchematic>* const offer = offers.FindByPredicate(
			[&](const TSubclassOf<UQPSchematic>& schematic)
			{
				const bool isUpgrade = UQPSchematic::GetType(schematic) == ESchematicType::EST_Tutorial;
				return (isUpgrade || getManager()->IsShipAtTradingPost()) &&
					   getManager()->GetRemainingCostFor(schematic).ContainsByPredicate([this](const FItemAmount& price)
						   { return price.Amount > 0 && Count(GetPockets(), price.ItemClass) > 0; });
			});
		return offer ? *offer : TSubclassOf<UQPSchematic>();
	};
	Steps.Add({TEXT("finds something to buy"), [this, getManager, listOffers, isReadyToSend, findOffer]
		{
			const bool isOffered = findOffer() || isReadyToSend();
			const bool isSold = FindTerminal(*this) != nullptr;
			if (!isOffered)
			{
				GiveUp(listOffers().IsEmpty()                 ? TEXT("has everything that can be bought so far")
					   : !getManager()->IsShipAtTradingPost() ? TEXT("waits for the ship to buy more")
															  : TEXT("has nothing that anything costs"));
			}
			else if (!isSold)
			{
				BuildCenter(*this);
			}
			return isOffered && isSold;
		}});
	Steps.Add({TEXT("opens the terminal"), [this] { return Open(FindTerminal(*this)); },
		[this] { return FString::Printf(TEXT("goes shopping, with %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("pays"),
		[this, isReadyToSend, findOffer]
		{
			const int32 count = Count(GetPockets());
			if (IsFirstTry())
			{
				Remembered = count;
			}
			const TSubclassOf<UQPSchematic> offer = findOffer();
			if (count == Remembered && offer && !isReadyToSend() && IsTimeToTry())
			{
				PayMilestone(*this, offer);
			}
			return count < Remembered || !offer || isReadyToSend();
		},
		[this] { return FString::Printf(TEXT("pays, and has %s left"), *List(GetPockets())); }});
	Steps.Add({TEXT("leaves the terminal"), [this, isReadyToSend]
		{
			// Sends the ship only if the milestone is paid and the ship is still there.
			const bool isReady = isReadyToSend();
			if (isReady && Open(FindTerminal(*this)) && IsTimeToTry())
			{
				Click(TEXT("Send ship"));
			}
			return !isReady && CloseWindow();
		}});
}
