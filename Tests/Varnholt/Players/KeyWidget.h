#pragma once

#include "Interface/QPManufacturingButton.h"
#include "Interface/QPUserWidget.h"
#include "KeyWidget.generated.h"

/** Records which of its keys were pressed briefly, held, or combined with another key. */
UCLASS()
class UKeyWidget : public UQPUserWidget
{
	GENERATED_BODY()
public:
	UKeyWidget()
	{
		bIsFocusable = true;
		Bind(EKeys::F, TEXT("OnLong")).Variant = EQPKeyHintVariant::LongPress;
		Bind(EKeys::F, TEXT("OnShort")).OnKeyUpCallback = TEXT("OnUp");
		Bind(EKeys::G, TEXT("OnCombination")).ComboKey = EKeys::F;
		Bind(EKeys::G, TEXT("OnShort"));
		Bind(EKeys::H, TEXT("IsNoFunction"));
		Bind(EKeys::H, TEXT("OnHeld")).EvaluationMethod = int32(EKeybindingEvaluationMethod::AllowKeyRepeat);
	}

	UFUNCTION()
	FEventReply OnLong() { return Note(TEXT("long ")); }
	UFUNCTION()
	FEventReply OnShort() { return Note(TEXT("short ")); }
	UFUNCTION()
	FEventReply OnUp() { return Note(TEXT("up ")); }
	UFUNCTION()
	FEventReply OnCombination() { return Note(TEXT("both ")); }
	UFUNCTION()
	FEventReply OnHeld() { return Note(TEXT("held ")); }
	UFUNCTION()
	void OnKeyboardClosed(bool isCanceled, const FText& text)
	{
		Heard += text.ToString() + (isCanceled ? TEXT("? ") : TEXT("! "));
	}
	UFUNCTION()
	void OnMade(float seconds) { Heard += FString::Printf(TEXT("%.1f "), seconds); }

	FString Heard;

protected:
	FQPKeybinding& Bind(const FKey& key, const TCHAR* function)
	{
		FQPKeybinding& binding = Keybindings[Keybindings.Add({})];
		binding.Key = key;
		binding.Callback = function;
		return binding;
	}

private:
	FEventReply Note(const TCHAR* what)
	{
		Heard += what;
		return FEventReply(true);
	}
};

UCLASS()
class UKeyButton : public UQPManufacturingButton
{
	GENERATED_BODY()
};

/** Has its own key, and blocks all other keys for the widgets around it. */
UCLASS()
class UKeyPopup : public UKeyWidget
{
	GENERATED_BODY()
public:
	UKeyPopup()
	{
		Keybindings.Reset();
		Bind(EKeys::G, TEXT("OnHeld"));
		bIsPopup = true;
	}
};

/** Adds a key to those of its parent class. */
UCLASS()
class UKeyChild : public UKeyWidget
{
	GENERATED_BODY()
public:
	UKeyChild()
	{
		Keybindings.Reset();
		Bind(EKeys::G, TEXT("OnHeld"));
		bUseParentKeybindings = true;
	}
};
