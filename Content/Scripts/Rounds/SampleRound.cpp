#include "SampleRound.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "Tickable.h"

#include <cstdlib>

DEFINE_LOG_CATEGORY_STATIC(LogRound, Log, All);

namespace
{
	/**
	 * Maximum time for a step, in seconds of this player's game. Enough for bad connections, for waiting until seven other players have
	 * left the workbench, and for a busy server, whose time passes more slowly.
	 */
	constexpr float LongestStep = 300.f;
}

FSampleRound::FSampleRound(AQPPlayerController* player) : FSamplePerson(player)
{
	Steps.Add({TEXT("comes into the world"),
		[this] { return GetBody() && GetBody()->IsAliveAndWell() && !Player->IsRespawning() && GetRequests(); },
		[this] { return FString::Printf(TEXT("stands in the camp, with %s"), *List(GetPockets())); }});
}

void FSampleRound::Tick(float deltaSeconds)
{
	if (IsOver())
	{
		return;
	}
	Live(deltaSeconds);
	const FStep& step = Steps[NumDone];
	if (!Player.IsValid())
	{
		Failure = FString::Printf(TEXT("%s has left during the step \"%s\""), *Name, step.Name);
	}
	// Right after getting into a vehicle, the body is briefly unknown, because the vehicle's driver is replicated later.
	else if (GetBody() && step.Try())
	{
		Say(step.Tell ? step.Tell() : FString(step.Name));
		StartOver();
		++NumDone;
		HasTried = false;
	}
	else if (TaskTime > LongestStep)
	{
		const AQPCharacterPlayer* const body = GetBody();
		const AActor* const seen = body ? body->GetBestUsableActor() : nullptr;
		const AActor* const goal = Way.Goal.Get();
		Failure =
			FString::Printf(TEXT("%s did not finish the step \"%s\". At %s, on the way to %s at %s, looking at %s, with %s%s"),
				*Name, step.Name, body ? *body->GetActorLocation().ToString() : TEXT("no place"),
				goal ? *goal->GetName() : TEXT("nothing"), goal ? *goal->GetActorLocation().ToString() : TEXT("no place"),
				seen ? *seen->GetName() : TEXT("nothing"), body ? *List(GetPockets()) : TEXT("no body"), *TellOfPreview());
		if (const UQPInteractWidget* const window = GetWindow())
		{
			Failure += TEXT(", in ") + window->GetClass()->GetName();
		}
	}
}

bool FSampleRound::IsFirstTry()
{
	return !Exchange(HasTried, true);
}

void FSampleRound::Say(const FString& what) const
{
	UE_LOG(LogRound, Display, TEXT("%s %s"), *Name, *what);
}

bool FSampleRound::OpenSupplies(const FVector& place, double reach)
{
	const AActor* const supplies = FindNearest<AQPBuildableStorage>(
		[&](const AActor* thing) { return FVector::Dist(thing->GetActorLocation(), place) < reach; });
	return supplies ? Open(supplies) : WalkTo(place) && false;
}

void FSampleRound::PlanTakingSupplies()
{
	Steps.Add({TEXT("takes the supplies"),
		[this, numBefore = 0]() mutable
		{
			// Compares with the amount at the start of the step, because the player may have wood from another round.
			const int32 numWood = Count(GetPockets(), FindItem(TEXT("Desc_DryWood")));
			numBefore = IsFirstTry() ? numWood : numBefore;
			if (Open(Way.Goal.Get()) && IsTimeToTry())
			{
				ClickForAll(GetOpened(), TEXT("Take"));
			}
			return numWood > numBefore;
		},
		[this] { return FString::Printf(TEXT("takes them, and has %s"), *List(GetPockets())); }});
}

bool FSampleRound::Craft(TSubclassOf<UQPRecipe> recipe, bool isHeld)
{
	const UQPWorkBench* const bench = GetRequests()->GetOpened()->FindComponentByClass<UQPWorkBench>();
	const bool isChosen = bench->GetCurrentRecipe() == recipe;
	if (!isChosen && IsTimeToTry())
	{
		Choose(TEXT("Choose"), UQPRecipe::GetRecipeName(recipe).ToString());
	}
	HoldButton(TEXT("Craft"), isChosen && isHeld);
	return isChosen && !isHeld;
}

void FSampleRound::PlanMaking(const TCHAR* recipe, TSubclassOf<UQPItemDescriptor> item)
{
	Steps.Add({TEXT("makes a tool, or what it needs"),
		[this, recipe, item]
		{
			return OpenNearest(LoadSample<AActor>(TEXT("Machines/Build_CraftingBench"))) &&
				   Craft(LoadSample<UQPRecipe>(recipe), Count(GetPockets(), item) == 0);
		},
		[this, item] {
			return FString::Printf(
				TEXT("makes %d %s"), Count(GetPockets(), item), *UQPItemDescriptor::GetItemName(item).ToString());
		}});
}

bool FSampleRound::Wear(TSubclassOf<UQPItemDescriptor> item)
{
	const TSubclassOf<AQPEquipment> type = UQPEquipmentDescriptor::GetEquipmentClass(item.Get());
	const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(type);
	const UQPInventoryComponentEquipment* const worn = GetBody()->GetEquipmentSlot(place);
	const AQPEquipment* const equipment = GetBody()->GetEquipmentInSlot(place);
	if (worn->GetNumItems(item) > 0)
	{
		const bool isInUse = equipment && equipment->IsA(type) && equipment->IsEquipped();
		if (CloseWindow() && !isInUse)
		{
			// The item is in the other slot of the hands.
			Tap(EKeys::V);
		}
		return isInUse && CloseWindow();
	}
	ClickIn(EKeys::Tab,
		(place == EEquipmentSlot::ES_ARMS ? TEXT("Hold ") : TEXT("Put on ")) + UQPItemDescriptor::GetItemName(item).ToString());
	return false;
}

bool FSampleRound::TakeOff(TSubclassOf<UQPItemDescriptor> item)
{
	const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(UQPEquipmentDescriptor::GetEquipmentClass(item.Get()));
	if (GetBody()->GetEquipmentSlot(place)->GetNumItems(item) == 0)
	{
		return CloseWindow();
	}
	ClickIn(EKeys::Tab, (place == EEquipmentSlot::ES_ARMS ? TEXT("Put away ") : TEXT("Take off ")) +
							UQPItemDescriptor::GetItemName(item).ToString());
	return false;
}

void FSampleRound::PlanTakingHotbar(int32 index)
{
	Steps.Add({TEXT("turns the wheel of the hotbars"),
		[this, index]
		{
			const int32 current = Player->GetCurrentHotbarIndex();
			if (IsFirstTry())
			{
				Remembered = current;
			}
			const bool isDone = index == INDEX_NONE ? current != Remembered : current == index;
			Hold(EKeys::B, !isDone);
			if (!isDone && Player->GetGameUI() && Player->GetGameUI()->HasActiveInteractWidget())
			{
				Tap(EKeys::MouseScrollDown);
			}
			return isDone;
		},
		[this] { return FString::Printf(TEXT("takes hotbar %d"), Player->GetCurrentHotbarIndex()); }});
}

void FSampleRound::PlanTakingInHand(TSubclassOf<UQPItemDescriptor> item)
{
	Steps.Add({TEXT("takes it into the hands"), [this, item] { return Wear(item); },
		[item] {
			return FString::Printf(
				TEXT("takes the %s into the hands"), *UQPItemDescriptor::GetItemName(item).ToString().ToLower());
		}});
}

void FSampleRound::PlanRound(const TCHAR* command)
{
	const TSharedPtr<TUniquePtr<FSampleRound>> round = MakeShared<TUniquePtr<FSampleRound>>();
	Steps.Add({TEXT("plays another round"),
		[this, round, command]
		{
			if (!*round)
			{
				*round = Make(command, Player.Get());
			}
			(*round)->Tick(DeltaSeconds);
			// Restarts the time limit of this step, because the inner round has time limits of its own.
			TaskTime = 0.f;
			Failure = (*round)->GetFailure();
			return (*round)->IsOver() && Failure.IsEmpty();
		},
		[command] { return FString::Printf(TEXT("is through with %s"), command); }});
}

// Console commands

namespace
{
	/** Plays a round as the first local player, as soon as there is one. */
	class FRoundPlayer : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FRoundPlayer, STATGROUP_Tickables); }
		bool IsTickable() const override { return Wanted != nullptr; }
		/** Returns true, because opening the menu pauses a single-player game, and the round has to continue. */
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override;

		FSampleRoundCommand::FMake Wanted = nullptr;

	private:
		TUniquePtr<FSampleRound> Round;
	};

	void FRoundPlayer::Tick(float deltaSeconds)
	{
		AQPPlayerController* const player =
			GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
		if (!Round && player && player->PlayerState)
		{
			Round = Wanted(player);
		}
		if (!Round)
		{
			return;
		}
		Round->Tick(deltaSeconds);
		if (Round->IsOver())
		{
			const bool wentWell = Round->GetFailure().IsEmpty();
			if (wentWell)
			{
				UE_LOG(LogRound, Display, TEXT("The round is over, and everything went well"));
			}
			else
			{
				UE_LOG(LogRound, Error, TEXT("The round has failed: %s"), *Round->GetFailure());
			}
			Round.Reset();
			Wanted = nullptr;
			RequestEngineExit(TEXT("the round is over"), wentWell ? EXIT_SUCCESS : EXIT_FAILURE);
		}
	}

	FRoundPlayer RoundPlayer;

	/** Rounds by the name of their command. */
	TMap<FString, FSampleRoundCommand::FMake>& GetRounds()
	{
		static TMap<FString, FSampleRoundCommand::FMake> rounds;
		return rounds;
	}
}

TUniquePtr<FSampleRound> FSampleRound::Make(const TCHAR* command, AQPPlayerController* player)
{
	return GetRounds().FindChecked(command)(player);
}

FSampleRoundCommand::FSampleRoundCommand(const TCHAR* name, const TCHAR* help, FMake make)
	: FAutoConsoleCommand(name, help, FConsoleCommandDelegate::CreateLambda([make] { RoundPlayer.Wanted = make; }))
{
	GetRounds().Add(name, make);
}
