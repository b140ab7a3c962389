#include "SampleRound.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PlayerInput.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "SampleWay.h"
#include "Tickable.h"

#include <cstdlib>

DEFINE_LOG_CATEGORY_STATIC(LogRound, Log, All);

namespace
{
	/** Of the game: longer than any step takes, also on a bad line and behind seven others who want to the bench. */
	constexpr float LongestStep = 120.f;
}

TSubclassOf<UQPItemDescriptor> FSampleRound::FindItem(const TCHAR* name)
{
	return LoadSample<UQPItemDescriptor>(TEXT("Items"), name);
}

TSubclassOf<UQPItemDescriptor> FSampleRound::Plate()
{
	return FindItem(TEXT("Desc_IronPlate"));
}

TSubclassOf<UQPItemDescriptor> FSampleRound::Ingot()
{
	return FindItem(TEXT("Desc_IronIngot"));
}

int32 FSampleRound::Count(const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item)
{
	return inventory ? inventory->GetNumItems(item) : 0;
}

FString FSampleRound::List(const UQPInventoryComponent* inventory)
{
	TArray<FInventoryStack> stacks;
	inventory->GetInventoryStacks(stacks);
	FString text;
	for (const FInventoryStack& stack : stacks)
	{
		text += FString::Printf(TEXT("%s%d %s"), text.IsEmpty() ? TEXT("") : TEXT(", "), stack.NumItems,
			*UQPItemDescriptor::GetItemName(stack.Item.GetItemClass()).ToString());
	}
	return text.IsEmpty() ? FString(TEXT("nothing")) : text;
}

FSampleRound::FSampleRound(AQPPlayerController* player, ESampleRound round)
	: Player(player), Name(player->PlayerState ? player->PlayerState->GetPlayerName() : FString(TEXT("Somebody")))
{
	PlanStart();
	switch (round)
	{
	case ESampleRound::Camp:
		PlanPockets();
		PlanContainer();
		PlanBench();
		PlanDeath();
		PlanSigns();
		break;
	case ESampleRound::Habits:
		PlanHabits();
		break;
	case ESampleRound::HabitsReturn:
		PlanHabitsReturn();
		break;
	case ESampleRound::Factory:
		PlanFactory();
		break;
	case ESampleRound::Building:
		PlanBuilding();
		break;
	case ESampleRound::Chain:
		PlanChain();
		break;
	case ESampleRound::Return:
		PlanReturn();
		break;
	case ESampleRound::Water:
		PlanWater();
		break;
	case ESampleRound::Hub:
		PlanHub();
		break;
	case ESampleRound::HubReturn:
		PlanHubReturn();
		break;
	case ESampleRound::Keys:
		PlanKeys();
		PlanPockets();
		break;
	}
}

// What a person does.

void FSampleRound::Tick(float deltaSeconds)
{
	if (IsOver())
	{
		return;
	}
	DeltaSeconds = deltaSeconds;
	StepTime += deltaSeconds;
	const FStep& step = Steps[NumDone];
	if (!Player.IsValid())
	{
		Failure = FString::Printf(TEXT("%s has left, and did not %s"), *Name, step.Wish);
	}
	else if (step.Try())
	{
		UE_LOG(LogRound, Display, TEXT("%s %s"), *Name, *step.Tell());
		Hold(EKeys::W, false);
		Hold(NewLifeKey, false);
		HoldUse(false);
		NumClicks = 0;
		++NumDone;
		StepTime = LookTime = RestTime = NextTry = 0.f;
		HasTried = false;
	}
	else if (StepTime > LongestStep)
	{
		const AQPCharacterPlayer* const body = GetBody();
		const AActor* const seen = body ? body->GetBestUsableActor() : nullptr;
		const AActor* const goal = Goal.Get();
		Failure = FString::Printf(TEXT("%s could not %s. At %s, on the way to %s at %s, looking at %s, with %s%s"), *Name,
			step.Wish, body ? *body->GetActorLocation().ToString() : TEXT("no place"), goal ? *goal->GetName() : TEXT("nothing"),
			goal ? *goal->GetActorLocation().ToString() : TEXT("no place"), seen ? *seen->GetName() : TEXT("nothing"),
			body ? *List(GetPockets()) : TEXT("no body"), *TellOfPreview());
	}
}

bool FSampleRound::IsFirstTry()
{
	return !Exchange(HasTried, true);
}

bool FSampleRound::IsTimeToTry()
{
	constexpr float untilItHasFailed = 2.f;
	const bool isTime = StepTime >= NextTry;
	NextTry = isTime ? StepTime + untilItHasFailed : NextTry;
	return isTime;
}

void FSampleRound::Hold(const FKey& key, bool isHeld)
{
	if (HeldKeys.Contains(key) == isHeld)
	{
		return;
	}
	if (isHeld)
	{
		HeldKeys.Add(key);
		Player->InputKey(FInputKeyParams(key, IE_Pressed));
	}
	else
	{
		HeldKeys.Remove(key);
		Player->InputKey(FInputKeyParams(key, IE_Released, 0.));
	}
}

void FSampleRound::HoldUse(bool isHeld)
{
	if (Exchange(IsUsing, isHeld) == isHeld)
	{
		return;
	}
	FKey key;
	TArray<FKey> keys;
	UQPInputLibrary::GetCurrentMappingForAction(Player.Get(), TEXT("PlayerActions_Use"), key, keys);
	keys.Add(key);
	for (const FKey& each : keys)
	{
		Hold(each, isHeld);
	}
}

const UQPInteractWidget* FSampleRound::GetWindow() const
{
	const UQPGameUI* const screen = Player->GetGameUI();
	return screen ? screen->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass()) : nullptr;
}

bool FSampleRound::CloseWindow(const AActor* thing)
{
	const UQPInteractWidget* const window = GetWindow();
	const bool isInTheWay = window && (!thing || window->mInteractObject != thing);
	Hold(EKeys::Escape, isInTheWay && !HeldKeys.Contains(EKeys::Escape));
	return !isInTheWay;
}

bool FSampleRound::WalkTo(const AActor* thing)
{
	if (!CloseWindow(thing))
	{
		return false;
	}
	constexpr double ArmsLength = 250.;
	constexpr float UntilItLooksAgain = 0.3f;
	constexpr float UntilItComesNearer = 1.f;
	const AQPCharacterPlayer* const body = GetBody();
	if (thing != Goal)
	{
		Goal = thing;
		Reach = ArmsLength;
		WayTime = 0.f;
	}
	WayTime -= DeltaSeconds;
	if (WayTime <= 0.f)
	{
		WayTime = UntilItLooksAgain;
		NextPlace = FindSampleWay(*body, thing->GetComponentsBoundingBox(), Reach);
	}
	constexpr double AStep = 20.;
	const FVector way = NextPlace - body->GetActorLocation();
	const bool isThere = way.Size2D() < AStep;
	FVector eyes;
	FRotator view;
	Player->GetPlayerViewPoint(eyes, view);
	Player->SetControlRotation(
		isThere ? (thing->GetComponentsBoundingBox().GetCenter() - eyes).Rotation() : FVector(way.X, way.Y, 0).Rotation());
	Hold(EKeys::W, !isThere);
	// Something else may hide it that was not in the way.
	IdleTime = isThere && body->GetBestUsableActor() != thing ? IdleTime + DeltaSeconds : 0.f;
	if (IdleTime > UntilItComesNearer)
	{
		IdleTime = 0.f;
		Reach = Reach / 2;
	}
	return isThere;
}

void FSampleRound::Use(const AActor* thing)
{
	constexpr float Moment = 0.3f;
	// Whoever presses again before the first time has shown takes something else as well.
	constexpr float UntilItHasShown = 2.f;
	const AQPCharacterPlayer* const body = GetBody();
	RestTime -= DeltaSeconds;
	if (!thing || !body)
	{
		Hold(EKeys::W, false);
		LookTime = 0.f;
		return;
	}
	const bool isReady = WalkTo(thing) && (IsUsing || (body->GetBestUsableActor() == thing && RestTime <= 0.f));
	LookTime = isReady ? LookTime + DeltaSeconds : 0.f;
	if (LookTime >= Moment)
	{
		LookTime = 0.f;
		RestTime = UntilItHasShown;
		HoldUse(!IsUsing);
	}
}

bool FSampleRound::OpenNearest(TSubclassOf<AActor> type)
{
	return Open(FindNearest(type, [](const AActor*) { return true; }));
}

bool FSampleRound::Open(const AActor* thing)
{
	const USampleRequests* const requests = GetRequests();
	// A slow server may open it for a window that has given up waiting, and closes it again.
	const UQPInteractWidget* const window = GetWindow();
	if (!thing || !requests || requests->GetOpened() != thing || !window || window->mInteractObject != thing)
	{
		Use(thing);
		return false;
	}
	// What is in it comes a little later. Nothing in the camp is empty for long.
	constexpr float UntilItIsSeen = 0.5f;
	LookTime += DeltaSeconds;
	return LookTime > UntilItIsSeen;
}

// What it knows.

AQPCharacterPlayer* FSampleRound::GetBody() const
{
	return Player->GetPawn<AQPCharacterPlayer>();
}

USampleRequests* FSampleRound::GetRequests() const
{
	return Player->GetRemoteCallObjectOfClass<USampleRequests>();
}

UQPInventoryComponent* FSampleRound::GetPockets() const
{
	return GetBody()->GetInventory();
}

UQPInventoryComponent* FSampleRound::GetOpened() const
{
	const AActor* const thing = GetRequests()->GetOpened();
	return IsValid(thing) ? thing->FindComponentByClass<UQPInventoryComponent>() : nullptr;
}

AActor* FSampleRound::FindNearest(TSubclassOf<AActor> type, TFunctionRef<bool(const AActor*)> isWanted) const
{
	const AActor* const body = GetBody();
	AActor* nearest = nullptr;
	for (AActor* const thing : TActorRange<AActor>(Player->GetWorld(), type))
	{
		if (body && isWanted(thing) && (!nearest || body->GetDistanceTo(thing) < body->GetDistanceTo(nearest)))
		{
			nearest = thing;
		}
	}
	return nearest;
}

AActor* FSampleRound::FindNearest(const TCHAR* folder, const TCHAR* name, double lowest) const
{
	return FindNearest(
		LoadSample<AActor>(folder, name), [lowest](const AActor* thing) { return thing->GetActorLocation().Z >= lowest; });
}

// On the console.

namespace
{
	/** Plays with the first player at this machine, from the frame in which there is one. */
	class FRoundPlayer : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FRoundPlayer, STATGROUP_Tickables); }
		bool IsTickable() const override { return Wanted.IsSet(); }
		void Tick(float deltaSeconds) override;

		TOptional<ESampleRound> Wanted;

	private:
		TUniquePtr<FSampleRound> Round;
	};

	void FRoundPlayer::Tick(float deltaSeconds)
	{
		AQPPlayerController* const player =
			GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
		if (!Round && player && player->PlayerState)
		{
			Round = MakeUnique<FSampleRound>(player, *Wanted);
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
			Wanted.Reset();
			RequestEngineExit(TEXT("the round is over"), wentWell ? EXIT_SUCCESS : EXIT_FAILURE);
		}
	}

	FRoundPlayer RoundPlayer;

	struct FRoundCommand : FAutoConsoleCommand
	{
		FRoundCommand(const TCHAR* name, ESampleRound round, const TCHAR* help)
			: FAutoConsoleCommand(name, help, FConsoleCommandDelegate::CreateLambda([round] { RoundPlayer.Wanted = round; }))
		{
		}
	};
	const FRoundCommand Commands[] = {
		{TEXT("PlayRound"), ESampleRound::Camp,
			TEXT("The player at this machine goes once through the sample game by itself, and then ends it.")},
		{TEXT("PlayHabitsRound"), ESampleRound::Habits,
			TEXT("The same for hotbars, lists and filters: the player sees to them, and leaves.")},
		{TEXT("PlayHabitsReturnRound"), ESampleRound::HabitsReturn,
			TEXT("The player comes back to what PlayHabitsRound has left.")},
		{TEXT("PlayFactoryRound"), ESampleRound::Factory,
			TEXT("The same for the factory: fuel, recipe, clock, yield, and a fuse that blows.")},
		{TEXT("PlayBuildingRound"), ESampleRound::Building,
			TEXT("The same for the build gun: a floor is built, copied, painted and taken down.")},
		{TEXT("PlayChainRound"), ESampleRound::Chain,
			TEXT("The same for a factory of one's own: a drill, a smelter and a press, and the belts and wires between them.")},
		{TEXT("PlayReturnRound"), ESampleRound::Return,
			TEXT("The player comes back to the factory that PlayChainRound has built, and looks whether it still works.")},
		{TEXT("PlayWaterRound"), ESampleRound::Water,
			TEXT("The same for the waterworks: a valve is turned, a pump gets power, and what is in the tank is thrown away.")},
		{TEXT("PlayHubRound"), ESampleRound::Hub,
			TEXT("The same for a host and a guest at the base centre: an upgrade, and a milestone that both pay for.")},
		{TEXT("PlayHubReturnRound"), ESampleRound::HubReturn, TEXT("Host and guest come back to what PlayHubRound has earned.")},
		{TEXT("PlayKeysRound"), ESampleRound::Keys,
			TEXT("The player chooses other keys for using things. They stay until the settings are reset.")}};
}
