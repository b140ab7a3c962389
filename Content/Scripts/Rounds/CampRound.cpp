// Rounds of a simulated player (SampleRound.h) for the camp: picking up and storing items, crafting, dying and coming back, and chatting.

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Interface/QPGameUI.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapManager.h"
#include "Online/QPChatManager.h"
#include "Player/QPEmote.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SampleRound.h"
#include "ScreenReader.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"
#include "VisualRecords.h"

namespace
{
	constexpr int32 SmallStack = 5;
	constexpr int32 PlatesToPress = 3;

	TSubclassOf<AActor> FindBuilding(const TCHAR* name)
	{
		return LoadSample<AActor>(TEXT("Machines"), name);
	}

	const FKey NewLifeKey = EKeys::E;

	class FPocketsRound : public FSampleRound
	{
	protected:
		using FSampleRound::FSampleRound;
		void PlanPockets();
	};

	class FCampRound : public FPocketsRound
	{
	public:
		explicit FCampRound(AQPPlayerController* player);

	protected:
		/** Constructor for derived classes. Leaves `Steps` empty, so that each class can add its own steps. */
		FCampRound(AQPPlayerController* player, const FString& message) : FPocketsRound(player), Message(message) {}
		void PlanDeath();
		void PlanTalk();
		int32 CountPossessions() const;

	private:
		/** Opens the crate nearest to the location where the player died. If there is none nearby, opens any other crate. */
		bool OpenCrate();
		void PlanContainer();
		void PlanBench();

		/** Chat message for the other players. */
		const FString Message = TEXT("I have everything back");
		bool WasAtCrate = false;
	};

	class FDeathRound : public FCampRound
	{
	public:
		explicit FDeathRound(AQPPlayerController* player) : FCampRound(player, FString())
		{
			Steps.Add({TEXT("has something to lose"), [this]
				{
					if (CountPossessions() == 0)
					{
						GiveUp(TEXT("has nothing to lose"));
					}
					return true;
				}});
			PlanDeath();
		}
	};
	class FTalkRound : public FCampRound
	{
	public:
		explicit FTalkRound(AQPPlayerController* player)
			: FCampRound(player, FString::Printf(TEXT("I think of the number %d"), FMath::Rand()))
		{
			PlanTalk();
		}
	};

	class FKeysRound : public FPocketsRound
	{
	public:
		explicit FKeysRound(AQPPlayerController* player);
	};

	const TSampleRoundCommand<FCampRound> PlayCamp(
		TEXT("PlayRound"), TEXT("Lets your character try everything in the camp once, and then ends the game."));
	const TSampleRoundCommand<FKeysRound> PlayKeys(
		TEXT("PlayKeysRound"), TEXT("Changes the keys for using things. Resetting the settings brings the old keys back."));
	const TSampleRoundCommand<FDeathRound> PlayDeath(
		TEXT("PlayDeathRound"), TEXT("Lets your character die, come back, and fetch the lost items."));
	const TSampleRoundCommand<FTalkRound> PlayTalk(
		TEXT("PlayTalkRound"), TEXT("Lets your character chat, point at things, wave and take photos."));
}

FCampRound::FCampRound(AQPPlayerController* player) : FPocketsRound(player)
{
	PlanPockets();
	PlanContainer();
	PlanBench();
	PlanDeath();
	PlanTalk();
}

FKeysRound::FKeysRound(AQPPlayerController* player) : FPocketsRound(player)
{
	Steps.Add({TEXT("chooses other keys for using things"), [this]
		{
			FKey key;
			TArray<FKey> modifiers;
			UQPInputLibrary::GetCurrentMappingForAction(Player.Get(), TEXT("PlayerActions_Use"), key, modifiers);
			if (key == EKeys::C)
			{
				Click(TEXT("Okay"));
				return CloseWindow();
			}
			if (Reads(TEXT("press the new key")))
			{
				for (const bool isHeld : {true, false})
				{
					HoldKey(isHeld ? EKeys::LeftShift : EKeys::C, isHeld);
					HoldKey(isHeld ? EKeys::C : EKeys::LeftShift, isHeld);
				}
			}
			else if (!Click(TEXT("Change Use")))
			{
				ClickIn(EKeys::Escape, TEXT("Options"));
			}
			return false;
		}});
	PlanPockets();
}

void FPocketsRound::PlanPockets()
{
	Steps.Add({TEXT("picks up the ingots"),
		[this]
		{
			Use(FindNearest<AQPItemPickup>(
				[](const AQPItemPickup* pickup) { return !pickup->IsPickedUp() && pickup->GetPickupItemClass() == Ingot(); }));
			return Count(GetPockets(), Ingot()) > 0;
		},
		[this]
		{
			return FString::Printf(
				TEXT("picks up %d ingots with %s"), Count(GetPockets(), Ingot()), *GetBody()->GetUseKeyName().ToString());
		}});
}

void FCampRound::PlanContainer()
{
	Steps.Add({TEXT("opens the container"), [this] { return OpenNearest(FindBuilding(TEXT("Build_SmallContainer"))); },
		[this] { return FString::Printf(TEXT("opens the container and finds %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("puts most of the plates into it"),
		[this]
		{
			const int32 numPlates = Count(GetPockets(), Plate());
			if (numPlates > SmallStack && Open(Way.Goal.Get()) && IsTimeToTry())
			{
				Click(TEXT("Put half of Iron Plate"));
			}
			return numPlates <= SmallStack;
		},
		[this] { return FString::Printf(TEXT("keeps some plates, which leaves %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("splits the stack that is left"),
		[this]
		{
			const bool isSplit = USampleRequests::FindStacks(*GetPockets(), Plate()).Num() > 1;
			if (!isSplit)
			{
				ClickIn(EKeys::Tab, TEXT("Split Iron Plate"));
			}
			return isSplit;
		},
		[this] { return FString::Printf(TEXT("splits what is left: %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("sorts the pockets"),
		[this]
		{
			const bool isSorted = USampleRequests::FindStacks(*GetPockets(), Plate()).Num() == 1;
			if (!isSorted)
			{
				ClickIn(EKeys::Tab, TEXT("Sort"));
			}
			return isSorted && CloseWindow();
		},
		[this] { return FString::Printf(TEXT("sorts the pockets: %s"), *List(GetPockets())); }});
}

void FCampRound::PlanBench()
{
	Steps.Add({TEXT("stands at the crafting bench"), [this] { return OpenNearest(FindBuilding(TEXT("Build_CraftingBench"))); }});
	Steps.Add({TEXT("presses three plates"),
		[this, numWanted = 0]() mutable
		{
			if (IsFirstTry())
			{
				Remembered = Count(GetPockets());
				numWanted = Count(GetPockets(), Plate()) + PlatesToPress;
			}
			return Craft(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate")), Count(GetPockets(), Plate()) < numWanted) &&
				   Count(GetPockets()) == Remembered;
		},
		[this] { return FString::Printf(TEXT("presses ingots and has %s now"), *List(GetPockets())); }});
	Steps.Add({TEXT("uploads a plate"),
		[this]
		{
			const AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(GetBody()->GetWorld());
			if (IsFirstTry())
			{
				Remembered = store->GetNumItemsFromCentralStorage(Plate());
			}
			if (Count(GetPockets(), Plate()) > 0)
			{
				ClickIn(EKeys::Tab, TEXT("Share Iron Plate"));
				return false;
			}
			return store->GetNumItemsFromCentralStorage(Plate()) > Remembered && CloseWindow();
		},
		[this]
		{
			return FString::Printf(TEXT("uploads plates: everybody can craft with %d of them"),
				AQPCentralStorageSubsystem::Get(GetBody()->GetWorld())->GetNumItemsFromCentralStorage(Plate()));
		}});
	Steps.Add({TEXT("keeps the others"),
		[this]
		{
			const bool isDone = Count(GetBody()->GetUploadInventory()) == 0;
			if (!isDone)
			{
				ClickIn(EKeys::Tab, TEXT("Keep Iron Plate"));
			}
			return isDone && CloseWindow();
		},
		[this] { return FString::Printf(TEXT("keeps the others: %s"), *List(GetPockets())); }});
}

void FCampRound::PlanDeath()
{
	Steps.Add({TEXT("comes back to life"),
		[this, hasDied = false]() mutable
		{
			const AQPCharacterPlayer* const body = GetBody();
			const bool isAlive = body && body->IsAliveAndWell();
			if (isAlive && !hasDied)
			{
				Remembered = CountPossessions();
				Place = body->GetActorLocation();
				// Clicks "Respawn" in the pause menu, and then "Okay" in the question that follows.
				if (!Click(TEXT("Okay")))
				{
					ClickIn(EKeys::Escape, TEXT("Respawn"));
				}
				return false;
			}
			hasDied = true;
			Hold(NewLifeKey, !isAlive && !HeldKeys.Contains(NewLifeKey));
			return isAlive && !Player->IsRespawning() && CountPossessions() < Remembered;
		},
		[this] { return FString::Printf(TEXT("dies, comes back, and has %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("finds the crate"), [this] { return OpenCrate(); },
		[this] { return FString::Printf(TEXT("finds the crate, with %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("takes everything back"),
		[this]
		{
			// If items are still missing, opens another crate, because another player may have emptied the first one.
			if (CountPossessions() < Remembered && (GetOpened() || OpenCrate()) && IsTimeToTry())
			{
				Click(TEXT("Take all"));
			}
			// If Message is empty, any number of items is enough, because other players may have taken some.
			const bool isContent = CountPossessions() == Remembered || (Message.IsEmpty() && CountPossessions() > 0);
			return isContent && !GetOpened();
		},
		[this] { return FString::Printf(TEXT("takes everything back: %s"), *List(GetPockets())); }});
}

bool FCampRound::OpenCrate()
{
	constexpr double Near = 1000;
	if (!GetBody())
	{
		return false;
	}
	const auto getDistance = [this](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), Place); };
	// Does not take the crate nearest to the player, because that may belong to somebody who has died beside this player.
	const AQPCrate* crate = nullptr;
	for (const AQPCrate* const other : TActorRange<AQPCrate>(GetBody()->GetWorld()))
	{
		crate = getDistance(other) < (crate ? getDistance(crate) : Near) ? other : crate;
	}
	// Crates are only replicated to players nearby, so the player has to go there first.
	WasAtCrate |= getDistance(GetBody()) < Near;
	if (!crate && !WasAtCrate)
	{
		WalkTo(Place);
		return false;
	}
	return crate ? Open(crate) : OpenNearest(AQPCrate::StaticClass());
}

int32 FCampRound::CountPossessions() const
{
	return Count(GetPockets()) + Count(GetBody()->GetUploadInventory());
}

// Chat and gestures

void FCampRound::PlanTalk()
{
	Steps.Add({TEXT("writes to the others"), [this]
		{
			TArray<FChatMessageStruct> messages;
			AQPChatManager::Get(GetBody()->GetWorld())->GetReceivedChatMessages(messages);
			const bool isThere = messages.ContainsByPredicate([&](const FChatMessageStruct& message)
				{ return message.Sender == Player->PlayerState && message.MessageString == Message; });
			if (!isThere)
			{
				Write(EKeys::Enter, Message);
			}
			return isThere;
		}});
	Steps.Add({TEXT("marks a place"),
		[this]
		{
			const AQPMapManager* const map = AQPMapManager::Get(GetBody()->GetWorld());
			if (const FHighlightedMarker* const marker = map->FindHighlightedMarker(Player->GetPlayerState<AQPPlayerState>()))
			{
				Remembered = marker->MarkerID;
				Hold(EKeys::K, false);
				return true;
			}
			LookAtGround();
			Hold(EKeys::K, true);
			Write(EKeys::LeftMouseButton, Name);
			return false;
		},
		[this] { return FString::Printf(TEXT("marks a place on the map, with the number %d"), Remembered); }});
	Steps.Add({TEXT("points at the ground"), [this]
		{
			LookAtGround();
			Tap(EKeys::MiddleMouseButton);
			for (const AQPAttentionPingActor* const ping : TActorRange<AQPAttentionPingActor>(GetBody()->GetWorld()))
			{
				if (ping->mOwningPlayerState == Player->PlayerState)
				{
					return true;
				}
			}
			return false;
		}});
	Steps.Add({TEXT("waves"), [this]
		{
			// Holds T to open the emote wheel, then presses 1 for the first emote.
			const bool isOpen = Player->GetGameUI() && Player->GetGameUI()->HasActiveInteractWidget();
			Hold(EKeys::T, isOpen || (PutGunAway() && !(HeldKeys.Contains(EKeys::T) && IsTimeToTry())));
			if (isOpen)
			{
				Tap(EKeys::One);
			}
			bool isWaving = false;
			ForEachObjectWithOuter(GetBody(), [&isWaving](const UObject* object) { isWaving |= object->IsA<UQPEmote>(); });
			if (isWaving)
			{
				Hold(EKeys::One, false);
				Hold(EKeys::T, false);
			}
			return isWaving;
		}});
	PlanTakingHotbar();
	Steps.Add({TEXT("looks through the camera"),
		[this]
		{
			Tap(EKeys::P);
			return Player->GetIsPhotoMode();
		},
		[this] { return FString::Printf(TEXT("looks through the camera, %d degrees wide"), Player->GetPhotoModeFOV()); }});
	Steps.Add({TEXT("takes a photo"), [this]
		{
			Tap(EKeys::LeftMouseButton);
			return VisualRecords::Get(EVisualRecord::Screenshot)
				.ContainsByPredicate([this](const FVisualRecord& photo) { return photo.World == Player->GetWorld(); });
		}});
	Steps.Add({TEXT("puts the camera away"), [this]
		{
			Tap(EKeys::P);
			return !Player->GetIsPhotoMode();
		}});
}
