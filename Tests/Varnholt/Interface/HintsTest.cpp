#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "InputAction.h"
#include "InputMappingContext.h"
#include "WidgetBench.h"

namespace
{
	class Hints : public FWidgetsTest
	{
	protected:
		static FString Tell(const TArray<FQPKeyHint>& hints)
		{
			return FString::JoinBy(hints, TEXT(", "),
				[](const FQPKeyHint& hint) { return hint.Key.ToString() + TEXT(" ") + hint.HintText.ToString(); });
		}
		static FQPKeyHint MakeHint(const FKey& key, const TCHAR* text, const FKey& with = FKey())
		{
			return {key, with, FText::FromString(text)};
		}
	};
}

TEST_F(Hints, ComeFromTheFocusedWidgetAndItsParents)
{
	UTestHintBar* const bar = Make<UTestHintBar>();
	Box->AddChild(bar);
	UHintingWidget* const button = Make<UHintingWidget>();
	UHintingPopup* const popup = Make<UHintingPopup>();
	Box->AddChild(button);
	Box->AddChild(popup);
	Screen->Hints = {MakeHint(EKeys::E, TEXT("use")), MakeHint(EKeys::Q, TEXT("close")), MakeHint(EKeys::Q, TEXT("quit"))};
	button->Hints = {MakeHint(EKeys::Q, TEXT("press"))};
	popup->Hints = {MakeHint(EKeys::Y, TEXT("yes"))};
	const struct
	{
		UWidget* Focused;
		const TCHAR* Hints;
	} cases[] = {{Screen, TEXT("E use, Q close")}, {button, TEXT("Q press, E use")}, {popup, TEXT("Y yes")}};
	for (const auto& test : cases)
	{
		test.Focused->SetKeyboardFocus();
		World.Step(0.1f, 2);
		EXPECT_EQ(Tell(bar->GetCurrentKeyHints()), test.Hints);
	}

	// A hint bar for its own widget path does not depend on the focus.
	UTestHintBar* const own = Make<UTestHintBar>();
	own->SetMode(EQPButtonHintBarMode::WidgetPath);
	Box->AddChild(own);
	own->UpdateKeyHintsFromWidgetPath();
	EXPECT_EQ(Tell(own->GetCurrentKeyHints()), TEXT("E use, Q close"));
}

TEST_F(Hints, ShowTheKeysThatAreMappedToTheirActions)
{
	UInputAction* const actions[] = {NewObject<UInputAction>(Screen), NewObject<UInputAction>(Screen)};
	UInputMappingContext* const keys = NewObject<UInputMappingContext>(Screen);
	keys->MapKey(actions[0], EKeys::E);
	keys->MapKey(actions[0], EKeys::Gamepad_FaceButton_Left);
	keys->MapKey(actions[1], EKeys::Q);
	auto* const input = ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(Player->GetLocalPlayer());
	input->AddMappingContext(keys, 0, {.bForceImmediately = true});

	UTestHintBar* const bar = Make<UTestHintBar>();
	bar->SetMode(EQPButtonHintBarMode::EnhancedInput);
	Box->AddChild(bar);
	TArray<FQPButtonHintDescription> descriptions;
	descriptions.SetNum(3);
	descriptions[0].InputAction = actions[0];
	descriptions[0].HintText = INVTEXT("use");
	descriptions[1].InputAction = actions[1];
	descriptions[2].Key = EKeys::Escape;
	descriptions[2].HintText = INVTEXT("close");
	bar->UpdateButtonHints(descriptions);
	EXPECT_EQ(Tell(bar->GetCurrentKeyHints()), TEXT("Gamepad_FaceButton_Left use, Escape close"));

	UInputMappingContext* const others = NewObject<UInputMappingContext>(Screen);
	others->MapKey(actions[0], EKeys::Gamepad_FaceButton_Top);
	input->RemoveMappingContext(keys);
	input->AddMappingContext(others, 0, {.bForceImmediately = true});
	EXPECT_EQ(Tell(bar->GetCurrentKeyHints()), TEXT("Gamepad_FaceButton_Top use, Escape close"));
}

TEST_F(Hints, AreGroupedByTheirModifierKey)
{
	TArray<FQPKeyHintGroup> groups;
	UQPButtonHintFunctionLibrary::GroupAndSortKeyHints(
		{MakeHint(EKeys::One, TEXT("a"), EKeys::B), MakeHint(EKeys::Two, TEXT("b")), MakeHint(EKeys::Three, TEXT("c"), EKeys::B),
			MakeHint(EKeys::Four, TEXT("d"), EKeys::A)},
		groups);
	const FString told = FString::JoinBy(groups, TEXT("; "),
		[](const FQPKeyHintGroup& group) { return group.GroupKey.ToString() + TEXT(": ") + Tell(group.KeyHints); });
	EXPECT_EQ(told, TEXT("B: One a, Three c; None: Two b; A: Four d"));
}
