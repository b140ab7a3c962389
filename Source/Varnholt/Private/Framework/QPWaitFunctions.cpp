// Functions with which Blueprints wait for something

#include "Engine/Engine.h"
#include "Engine/LatentActionManager.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"

namespace
{
	enum class EWait
	{
		Longer,
		IsOver,
		/** The condition can no longer be met. */
		IsInVain
	};

	class FWaitAction : public FPendingLatentAction
	{
	public:
		FWaitAction(const TCHAR* description, const FLatentActionInfo& info, TFunction<EWait()> ask)
			: Description(description), Info(info), Ask(MoveTemp(ask))
		{
		}
		void UpdateOperation(FLatentResponse& response) override
		{
			const EWait answer = Ask();
			response.FinishAndTriggerIf(answer == EWait::IsOver, Info.ExecutionFunction, Info.Linkage, Info.CallbackTarget.Get())
				.DoneIf(answer == EWait::IsInVain);
		}
		FString GetDescription() const override { return Description; }

	private:
		const TCHAR* Description;
		FLatentActionInfo Info;
		TFunction<EWait()> Ask;
	};

	UWorld* FindWorld(const UObject* context)
	{
		return GEngine->GetWorldFromContextObject(context, EGetWorldErrorMode::LogAndReturnNull);
	}

	/** Makes the Blueprint node in `info` wait until `ask` ends the wait. Does nothing if this node is already waiting. */
	void Wait(const UWorld* world, const TCHAR* description, const FLatentActionInfo& info, TFunction<EWait()> ask)
	{
		FLatentActionManager& actions = world->GetLatentActionManager();
		if (!actions.FindExistingAction<FPendingLatentAction>(info.CallbackTarget.Get(), info.UUID))
		{
			actions.AddNewAction(info.CallbackTarget.Get(), info.UUID, new FWaitAction(description, info, MoveTemp(ask)));
		}
	}

	/** Null if there is no local player. */
	const APlayerController* FindLocalPlayer(const TWeakObjectPtr<UWorld>& world)
	{
		const APlayerController* const player = world.IsValid() ? world->GetFirstPlayerController() : nullptr;
		return IsValid(player) && player->IsLocalController() ? player : nullptr;
	}
}

void UQPBlueprintFunctionLibrary::WaitForCondition(
	UObject* WorldContextObject, FLatentActionInfo LatentInfo, const FQPWaitPredicate& Predicate, bool)
{
	const UWorld* const world = FindWorld(WorldContextObject);
	if (world && Predicate.IsBound())
	{
		Wait(world, TEXT("Custom Condition"), LatentInfo,
			[Predicate] { return !Predicate.IsBound()  ? EWait::IsInVain
								 : Predicate.Execute() ? EWait::IsOver
													   : EWait::Longer; });
	}
}

void UQPBlueprintFunctionLibrary::WaitForQPHud(UObject* WorldContextObject, FLatentActionInfo LatentInfo, AQPHUD*& out_HUD)
{
	if (UWorld* const world = FindWorld(WorldContextObject))
	{
		Wait(world, TEXT("QPHud"), LatentInfo,
			[world = TWeakObjectPtr<UWorld>(world), &out_HUD]
			{
				const APlayerController* const player = FindLocalPlayer(world);
				if (!player)
				{
					return EWait::IsInVain;
				}
				out_HUD = player->GetHUD<AQPHUD>();
				return out_HUD ? EWait::IsOver : EWait::Longer;
			});
	}
}

void UQPBlueprintFunctionLibrary::WaitForGameUI(UObject* WorldContextObject, FLatentActionInfo LatentInfo, UQPGameUI*& out_GameUI)
{
	if (UWorld* const world = FindWorld(WorldContextObject))
	{
		Wait(world, TEXT("QPGameUI"), LatentInfo,
			[world = TWeakObjectPtr<UWorld>(world), &out_GameUI]
			{
				const APlayerController* const player = FindLocalPlayer(world);
				if (!player)
				{
					return EWait::IsInVain;
				}
				const AQPHUD* const hud = player->GetHUD<AQPHUD>();
				out_GameUI = hud ? hud->GetGameUI() : nullptr;
				return out_GameUI ? EWait::IsOver : EWait::Longer;
			});
	}
}

void UQPBlueprintFunctionLibrary::WaitForPlayerState(UObject* WorldContextObject, FLatentActionInfo LatentInfo,
	AQPPlayerController* PlayerController, AQPPlayerState*& out_playerState)
{
	const UWorld* const world = FindWorld(WorldContextObject);
	if (world && PlayerController)
	{
		Wait(world, TEXT("Wait for Player State"), LatentInfo,
			[player = TWeakObjectPtr<AQPPlayerController>(PlayerController), &out_playerState]
			{
				if (!player.IsValid())
				{
					return EWait::IsInVain;
				}
				out_playerState = player->GetPlayerState<AQPPlayerState>();
				return out_playerState ? EWait::IsOver : EWait::Longer;
			});
	}
}

void UQPBlueprintFunctionLibrary::WaitForValidSubsystems(UObject* WorldContextObject, FLatentActionInfo LatentInfo)
{
	const UWorld* const world = FindWorld(WorldContextObject);
	if (AQPGameState* const gameState = world ? AQPGameState::Find(world) : nullptr)
	{
		Wait(world, TEXT("Valid Subsystems"), LatentInfo,
			[gameState = TWeakObjectPtr<AQPGameState>(gameState)] {
				return !gameState.IsValid()                    ? EWait::IsInVain
					   : gameState->AreClientSubsystemsValid() ? EWait::IsOver
															   : EWait::Longer;
			});
	}
}
