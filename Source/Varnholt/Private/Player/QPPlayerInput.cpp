#include "Player/QPPlayerInput.h"

#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPUserWidget.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"
#include "Widgets/SWidget.h"

/** Logs a key with the highest verbosity. Leaves out text fields, because the text could be a password. */
static void LogKey(const TCHAR* event, const FKey& key)
{
	const TSharedPtr<SWidget> focus = FSlateApplication::Get().GetKeyboardFocusedWidget();
	if (!focus || focus->GetType() != TEXT("SEditableTextBox"))
	{
		UE_LOG(LogInput, VeryVerbose, TEXT("QPPlayerInput::%s: %s"), event, *key.ToString());
	}
}

/** Passes all keys to the player's input before any widget gets them. */
class FQPPlayerInputPreprocessor final : public IInputProcessor
{
public:
	explicit FQPPlayerInputPreprocessor(UQPPlayerInput* input) : Input(input) {}

	bool HandleKeyDownEvent(FSlateApplication&, const FKeyEvent& event) override
	{
		UQPPlayerInput* const input = Input.Get();
		return Ignores(event.GetKey()) || (input && input->HandleKeyDownEvent(event));
	}
	bool HandleKeyUpEvent(FSlateApplication&, const FKeyEvent& event) override
	{
		UQPPlayerInput* const input = Input.Get();
		return Ignores(event.GetKey()) || (input && input->HandleKeyUpEvent(event));
	}
	bool HandleAnalogInputEvent(FSlateApplication&, const FAnalogInputEvent& event) override { return Ignores(event.GetKey()); }
	bool HandleMouseButtonDownEvent(FSlateApplication&, const FPointerEvent& event) override
	{
		if (UQPPlayerInput* const input = Input.Get())
		{
			LogKey(TEXT("HandleMouseButtonDownEvent"), event.GetEffectingButton());
			input->mPendingReleasedKeys.Remove(event.GetEffectingButton());
		}
		return false;
	}
	bool HandleMouseButtonUpEvent(FSlateApplication&, const FPointerEvent& event) override
	{
		if (UQPPlayerInput* const input = Input.Get())
		{
			LogKey(TEXT("HandleMouseButtonUpEvent"), event.GetEffectingButton());
			input->NoteRelease(event.GetEffectingButton());
		}
		return false;
	}
	const TCHAR* GetDebugName() const override { return TEXT(""); }

private:
	/** Returns true for gamepad keys while gamepads are disabled. Also releases the key, because it may still be pressed. */
	bool Ignores(const FKey& key) const
	{
		const IConsoleVariable* const isIgnored =
			key.IsGamepadKey() ? IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType")) : nullptr;
		if (!isIgnored || !isIgnored->GetBool())
		{
			return false;
		}
		if (UQPPlayerInput* const input = Input.Get())
		{
			input->LetGo(key);
		}
		return true;
	}

	TWeakObjectPtr<UQPPlayerInput> Input;
};

void UQPPlayerInput::PostInitProperties()
{
	Super::PostInitProperties();
	if (!IsTemplate() && FSlateApplication::IsInitialized())
	{
		mInputPreprocessor = MakeShared<FQPPlayerInputPreprocessor>(this);
		FSlateApplication::Get().RegisterInputPreProcessor(mInputPreprocessor, 0);
	}
}

void UQPPlayerInput::BeginDestroy()
{
	Super::BeginDestroy();
	if (mInputPreprocessor && FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().UnregisterInputPreProcessor(mInputPreprocessor);
	}
	mInputPreprocessor.Reset();
}

static bool AskListeners(const TArray<TScriptInterface<IQPBlueprintInputPreprocessor>>& listeners, const FKeyEvent& event,
	bool (*ask)(UObject*, const FKeyEvent&))
{
	// Copied, because listeners may be added or removed during the loop.
	const TArray<TScriptInterface<IQPBlueprintInputPreprocessor>> now = listeners;
	return now.ContainsByPredicate([&](const TScriptInterface<IQPBlueprintInputPreprocessor>& listener)
		{ return IsValid(listener.GetObject()) && ask(listener.GetObject(), event); });
}

bool UQPPlayerInput::HandleKeyDownEvent(const FKeyEvent& event)
{
	LogKey(TEXT("HandleKeyDownEvent"), event.GetKey());
	mPendingReleasedKeys.Remove(event.GetKey());
	return AskListeners(mBlueprintPreprocessors, event, &IQPBlueprintInputPreprocessor::Execute_HandleKeyDownEvent) ||
		   UQPUserWidget::PreprocessKeyDownEvent(event);
}

bool UQPPlayerInput::HandleKeyUpEvent(const FKeyEvent& event)
{
	LogKey(TEXT("HandleKeyUpEvent"), event.GetKey());
	NoteRelease(event.GetKey());
	return AskListeners(mBlueprintPreprocessors, event, &IQPBlueprintInputPreprocessor::Execute_HandleKeyUpEvent) ||
		   UQPUserWidget::PreprocessKeyUpEvent(GetWorld(), event);
}

/** Returns true if an open window or popup uses the mouse or the keyboard. */
static bool HasMenu(const APlayerController* controller)
{
	const AQPPlayerController* const player = Cast<AQPPlayerController>(controller);
	const UQPGameUI* const screen = player ? player->GetGameUI() : nullptr;
	return screen && screen->GetOpenWidgets().ContainsByPredicate(
						 [](const UQPInteractWidget* open) { return IsValid(open) && (open->mUseMouse || open->mUseKeyboard); });
}

bool UQPPlayerInput::InputKey(const FInputKeyParams& params)
{
	const FKey& key = params.Key;
	const bool isOfCross = key == EKeys::Gamepad_DPad_Up || key == EKeys::Gamepad_DPad_Down || key == EKeys::Gamepad_DPad_Left ||
						   key == EKeys::Gamepad_DPad_Right;
	const bool isKept = isOfCross && params.Event != IE_Released && HasMenu(GetOuterAPlayerController());
	return !isKept && Super::InputKey(params);
}

void UQPPlayerInput::NoteRelease(const FKey& key)
{
	mPendingReleasedKeys.AddUnique(key);
}

void UQPPlayerInput::DropReleasesThatArrived()
{
	mPendingReleasedKeys.RemoveAll([this](const FKey& key) { return !key.IsValid() || !IsPressed(key); });
}

void UQPPlayerInput::ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused)
{
	DropReleasesThatArrived();
	Super::ProcessInputStack(stack, deltaTime, gamePaused);
	DropReleasesThatArrived();
	for (const FKey& key : Exchange(mPendingReleasedKeys, {}))
	{
		UE_LOG(LogInput, VeryVerbose, TEXT("UQPPlayerInput simulated released key %s"), *key.ToString());
		LetGo(key);
	}
}

void UQPPlayerInput::FlushMouseKeys()
{
	const UWorld* const world = GetWorld();
	check(world);
	for (const FKey& button : {EKeys::LeftMouseButton, EKeys::RightMouseButton})
	{
		if (FKeyState* const state = GetKeyStateMap().Find(button))
		{
			LetGo(button);
			state->RawValue = FVector::ZeroVector;
			state->bDown = false;
			state->bDownPrevious = false;
			state->LastUpDownTransitionTime = world->GetRealTimeSeconds();
		}
	}
}

float UQPPlayerInput::SmoothMouse(float mouse, uint8& sampleCount, int32 index)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	return settings && settings->GetBoolOptionValue(TEXT("QP.EnableMouseSmoothing"))
			   ? Super::SmoothMouse(mouse, sampleCount, index)
			   : mouse;
}

void UQPPlayerInput::DumpKeyStates()
{
	UE_LOG(LogInput, Log, TEXT("######################### BEGIN DumpKeyState ############################"));
	for (const TPair<FKey, FKeyState>& entry : GetKeyStateMap())
	{
		const FVector& value = entry.Value.RawValue;
		UE_LOG(LogInput, Log, TEXT("%s - %d (X=%3.3f Y=%3.3f Z=%3.3f)"), *entry.Key.ToString(), int32(entry.Value.bDown), value.X,
			value.Y, value.Z);
	}
	UE_LOG(LogInput, Log, TEXT("######################### END DumpKeyState ############################"));
}

void UQPPlayerInput::AddBlueprintInputPreprocessor(
	APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor)
{
	UQPPlayerInput* const input = playerController ? Cast<UQPPlayerInput>(playerController->PlayerInput) : nullptr;
	if (input && preprocessor.GetObject())
	{
		input->mBlueprintPreprocessors.AddUnique(preprocessor);
	}
}

void UQPPlayerInput::RemoveBlueprintInputPreprocessor(
	APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor)
{
	if (UQPPlayerInput* const input = playerController ? Cast<UQPPlayerInput>(playerController->PlayerInput) : nullptr)
	{
		input->mBlueprintPreprocessors.Remove(preprocessor);
	}
}
