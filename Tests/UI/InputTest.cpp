#include "Engine/LocalPlayer.h"
#include "EnhancedInputComponent.h"
#include "EnhancedInputSubsystems.h"
#include "EnhancedPlayerInput.h"
#include "GameFramework/GameMode.h"
#include "Rooted.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UserSettings/EnhancedInputUserSettings.h"

#include <gtest/gtest.h>

namespace
{
	constexpr float Frame = 0.125f;

	/** A player who gets keys from the test, and records the events of the input actions. */
	class PlayerKeys : public testing::Test
	{
	protected:
		PlayerKeys()
		{
			FTestWorld::FOptions options;
			options.GameMode = AGameMode::StaticClass();
			World = MakeUnique<FTestWorld>(options);
			Player = MakeUnique<FTestPlayer>(*World);
			Input = CastChecked<UEnhancedPlayerInput>((*Player)->PlayerInput.Get());
			Actions = (*Player)->GetLocalPlayer()->GetSubsystem<UEnhancedInputLocalPlayerSubsystem>();
			Context = NewObject<UInputMappingContext>();
			Context->AddToRoot();
		}
		~PlayerKeys() override { Context->RemoveFromRoot(); }

		UInputAction* AddAction(const FKey& key, UClass* trigger = nullptr, const TCHAR* name = TEXT("Act"))
		{
			UInputAction* const action = NewObject<UInputAction>(Context, name);
			FEnhancedActionKeyMapping& mapping = Context->MapKey(action, key);
			if (trigger)
			{
				mapping.Triggers.Add(NewObject<UInputTrigger>(Context, trigger));
			}
			return action;
		}
		void Listen(UInputAction* action, const TCHAR* name = TEXT(""))
		{
			UEnhancedInputComponent* const component = CastChecked<UEnhancedInputComponent>((*Player)->InputComponent.Get());
			for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Started, ETriggerEvent::Ongoing,
					 ETriggerEvent::Canceled, ETriggerEvent::Completed})
			{
				component->BindAction(action, event, Player->Get(), FName()).Handler =
					TDelegate<void(const FInputActionInstance&)>::CreateLambda(
						[this, name = FString(name)](const FInputActionInstance& instance) { Hear(name, instance); });
			}
		}
		/** Returns the events of one frame, such as "S1T1": started and triggered with the value 1. */
		FString Step(std::initializer_list<FInputKeyParams> keys = {})
		{
			Heard = FString();
			for (const FInputKeyParams& key : keys)
			{
				(*Player)->InputKey(key);
			}
			World->Step(Frame);
			return Heard;
		}
		static FInputKeyParams Down(const FKey& key) { return FInputKeyParams(key, IE_Pressed); }
		static FInputKeyParams Up(const FKey& key) { return FInputKeyParams(key, IE_Released, 0.); }

		void Hear(const FString& name, const FInputActionInstance& instance)
		{
			const TMap<ETriggerEvent, TCHAR> letters = {{ETriggerEvent::Started, 'S'}, {ETriggerEvent::Ongoing, 'O'},
				{ETriggerEvent::Triggered, 'T'}, {ETriggerEvent::Canceled, 'X'}, {ETriggerEvent::Completed, 'C'}};
			Heard += name;
			Heard += letters[instance.GetTriggerEvent()];
			Heard += instance.GetValue().Get<bool>() ? TEXT("1") : TEXT("0");
		}

		TUniquePtr<FTestWorld> World;
		TUniquePtr<FTestPlayer> Player;
		UEnhancedPlayerInput* Input;
		UEnhancedInputLocalPlayerSubsystem* Actions;
		UInputMappingContext* Context;
		FString Heard;
	};
}

TEST_F(PlayerKeys, TriggerTypeDecidesWhichEventsAreSent)
{
	struct FCase
	{
		UClass* Trigger;
		const TCHAR* Press;
		const TCHAR* Held;
		const TCHAR* Long;
		const TCHAR* Release;
		const TCHAR* After;
	};
	const FCase cases[] = {
		{nullptr, TEXT("S1T1"), TEXT("T1"), TEXT("T1"), TEXT("C0"), TEXT("")},
		{UInputTriggerPressed::StaticClass(), TEXT("S1T1"), TEXT(""), TEXT(""), TEXT("C0"), TEXT("")},
		{UInputTriggerHold::StaticClass(), TEXT("S1"), TEXT("O1"), TEXT("T1"), TEXT("C0"), TEXT("")},
		{UInputTriggerChange::StaticClass(), TEXT("S1T1"), TEXT(""), TEXT(""), TEXT("T0"), TEXT("C0")},
	};
	for (const FCase& each : cases)
	{
		Context = NewObject<UInputMappingContext>();
		Listen(AddAction(EKeys::E, each.Trigger));
		Actions->ClearAllMappings();
		Actions->AddMappingContext(Context, 0);
		Step();
		EXPECT_EQ(Step({Down(EKeys::E)}), each.Press) << GetNameSafe(each.Trigger);
		EXPECT_EQ(Step(), each.Held) << GetNameSafe(each.Trigger);
		for (float held = Frame; held < 1.f - Frame; held += Frame)
		{
			Step();
		}
		EXPECT_EQ(Step(), each.Long) << GetNameSafe(each.Trigger);
		EXPECT_EQ(Step({Up(EKeys::E)}), each.Release) << GetNameSafe(each.Trigger);
		EXPECT_EQ(Step(), each.After) << GetNameSafe(each.Trigger);
	}
}

TEST_F(PlayerKeys, CountEachPressHoweverLongAFrameIs)
{
	Listen(AddAction(EKeys::MouseScrollUp, UInputTriggerPressed::StaticClass()));
	Actions->AddMappingContext(Context, 0);
	Step();
	const FInputKeyParams down = Down(EKeys::MouseScrollUp);
	const FInputKeyParams up = Up(EKeys::MouseScrollUp);
	EXPECT_EQ(Step({down, up}), TEXT("S1T1"));
	EXPECT_EQ(Step({down, up}), TEXT("C0S1T1"));
	EXPECT_EQ(Step({down, up, down, up}), TEXT("C0S1T1C0S1T1"));
	EXPECT_EQ(Step({down}), TEXT("C0S1T1"));
	EXPECT_EQ(Step({up, down}), TEXT("C0S1T1"));
	EXPECT_EQ(Step(), TEXT(""));
	EXPECT_EQ(Step({up}), TEXT("C0"));
}

TEST_F(PlayerKeys, HoldTimeStaysTheSameAfterRebuildingMappings)
{
	UInputAction* const hold = AddAction(EKeys::H, UInputTriggerHold::StaticClass());
	hold->bConsumeInput = false;
	UInputMappingContext* const second = NewObject<UInputMappingContext>(Context, TEXT("Second"));
	second->MapKey(hold, EKeys::H).Triggers.Add(NewObject<UInputTriggerHold>(second));
	Listen(hold);
	Actions->AddMappingContext(Context, 0);
	Actions->AddMappingContext(second, 1);
	Step();
	Actions->RequestRebuildControlMappings();
	Step();
	Step({Down(EKeys::H)});
	int32 frames = 1;
	while (!Step().Contains(TEXT("T1")))
	{
		++frames;
	}
	EXPECT_EQ(frames, 8);
}

TEST_F(PlayerKeys, CancelAHoldThatEndsEarly)
{
	Listen(AddAction(EKeys::E, UInputTriggerHold::StaticClass()));
	Actions->AddMappingContext(Context, 0);
	Step();
	EXPECT_EQ(Step({Down(EKeys::E)}), TEXT("S1"));
	EXPECT_EQ(Step({Up(EKeys::E)}), TEXT("X0"));
}

TEST_F(PlayerKeys, ReachAllInputComponentsOnTheStack)
{
	UInputAction* const jump = AddAction(EKeys::SpaceBar, UInputTriggerPressed::StaticClass());
	Listen(jump, TEXT("own"));
	// The equipment's input component comes first. Its handler releases all keys and removes its own bindings.
	AActor* const pack = World->Spawn<AActor>();
	pack->EnableInput(Player->Get());
	UEnhancedInputComponent* const above = CastChecked<UEnhancedInputComponent>(pack->InputComponent.Get());
	above->BindAction(jump, ETriggerEvent::Triggered, pack, FName()).Handler =
		TDelegate<void(const FInputActionInstance&)>::CreateWeakLambda(pack,
			[&](const FInputActionInstance&)
			{
				Heard += TEXT("pack, ");
				above->ClearBindingsForObject(pack);
				(*Player)->FlushPressedKeys();
			});
	int32 legacyCalls = 0;
	FInputKeyBinding& binding = (*Player)->InputComponent->KeyBindings.Emplace_GetRef(FInputChord(EKeys::SpaceBar), IE_Released);
	binding.KeyDelegate.BindLambda([&legacyCalls](FKey) { ++legacyCalls; });
	Actions->AddMappingContext(Context, 0);
	Step();
	EXPECT_EQ(Step({Down(EKeys::SpaceBar)}), TEXT("pack, ownS1ownT1ownC0"));
	EXPECT_EQ(legacyCalls, 1);
	Step({Up(EKeys::SpaceBar)});
	EXPECT_EQ(Step({Down(EKeys::SpaceBar)}), TEXT("ownS1ownT1"));
}

TEST_F(PlayerKeys, HeldKeysAreIgnoredByANewMappingContext)
{
	const TRooted<UInputMappingContext> menu(NewObject<UInputMappingContext>(Context, TEXT("Menu")));
	UInputAction* const back = NewObject<UInputAction>(Context, TEXT("Back"));
	menu->MapKey(back, EKeys::E);
	Listen(back);
	Actions->AddMappingContext(Context, 0);
	Step({Down(EKeys::E)});
	Actions->AddMappingContext(menu, 1);
	EXPECT_EQ(Step(), TEXT(""));
	EXPECT_EQ(Step({Up(EKeys::E)}), TEXT(""));
	EXPECT_EQ(Step({Down(EKeys::E)}), TEXT("S1T1"));
}

TEST_F(PlayerKeys, KeepTheirMappingsWhenTheControllerIsReplaced)
{
	UInputAction* const jump = AddAction(EKeys::SpaceBar);
	Actions->AddMappingContext(Context, 0);
	Step();
	ULocalPlayer* const person = (*Player)->GetLocalPlayer();
	World->Spawn<APlayerController>()->SetPlayer(person);
	Step();
	EXPECT_EQ(Actions->QueryKeysMappedToAction(jump), TArray<FKey>({EKeys::SpaceBar}));
}

TEST_F(PlayerKeys, ChordsAndHigherContextsTakePrecedence)
{
	UInputAction* const control = AddAction(EKeys::LeftControl, nullptr, TEXT("Control"));
	UInputAction* const plain = AddAction(EKeys::C, UInputTriggerPressed::StaticClass(), TEXT("Plain"));
	UInputAction* const chorded = AddAction(EKeys::C, UInputTriggerPressed::StaticClass(), TEXT("Chorded"));
	FEnhancedActionKeyMapping& mapping = const_cast<FEnhancedActionKeyMapping&>(Context->GetMappings().Last());
	UInputTriggerChordAction* const chord = NewObject<UInputTriggerChordAction>(Context);
	chord->ChordAction = control;
	mapping.Triggers.Add(chord);
	Listen(plain, TEXT("p"));
	Listen(chorded, TEXT("c"));
	Actions->AddMappingContext(Context, 0);
	Step();
	EXPECT_EQ(Step({Down(EKeys::C)}), TEXT("pS1pT1"));
	EXPECT_EQ(Step({Up(EKeys::C)}), TEXT("pC0"));
	Step({Down(EKeys::LeftControl)});
	EXPECT_EQ(Step({Down(EKeys::C)}), TEXT("cS1cT1"));
	// The action that got the key keeps it until the key is pressed again.
	EXPECT_EQ(Step({Up(EKeys::LeftControl)}), TEXT("cC0"));
	EXPECT_EQ(Step({Up(EKeys::C)}), TEXT(""));
	EXPECT_EQ(Step({Down(EKeys::C)}), TEXT("pS1pT1"));
	EXPECT_EQ(Step({Down(EKeys::LeftControl)}), TEXT(""));
	EXPECT_EQ(Step({Up(EKeys::C), Up(EKeys::LeftControl)}), TEXT("pC0"));

	UInputMappingContext* const menu = NewObject<UInputMappingContext>(Context, TEXT("Menu"));
	UInputAction* const back = NewObject<UInputAction>(Context, TEXT("Back"));
	menu->MapKey(back, EKeys::C);
	Listen(back, TEXT("b"));
	Actions->AddMappingContext(menu, 1000);
	Step();
	EXPECT_EQ(Step({Down(EKeys::C), Up(EKeys::C)}), TEXT("bS1bT1"));
	EXPECT_EQ(Step(), TEXT("bC0"));
	EXPECT_EQ(Actions->QueryKeysMappedToAction(plain).Num() + Actions->QueryKeysMappedToAction(chorded).Num(), 0);
}

TEST_F(PlayerKeys, CanBeReboundByThePlayer)
{
	UInputAction* const jump = AddAction(EKeys::SpaceBar);
	FEnhancedActionKeyMapping& mapping = const_cast<FEnhancedActionKeyMapping&>(Context->GetMappings().Last());
	mapping.PlayerMappableKeySettings = NewObject<UPlayerMappableKeySettings>(Context);
	mapping.PlayerMappableKeySettings->Name = TEXT("Jump");
	Listen(jump);
	Actions->AddMappingContext(Context, 0);

	FGameplayTagContainer failure;
	FMapPlayerKeyArgs args;
	args.MappingName = TEXT("Jump");
	args.NewKey = EKeys::J;
	Actions->GetUserSettings()->MapPlayerKey(args, failure);
	EXPECT_FALSE(failure.IsEmpty());
	failure = FGameplayTagContainer();
	Actions->GetUserSettings()->RegisterInputMappingContext(Context);
	Actions->GetUserSettings()->MapPlayerKey(args, failure);
	EXPECT_TRUE(failure.IsEmpty());
	Step();
	EXPECT_EQ(Step({Down(EKeys::SpaceBar)}), TEXT(""));
	EXPECT_EQ(Step({Down(EKeys::J)}), TEXT("S1T1"));

	// Removing a mapping ends the actions that it has started.
	Actions->RemoveMappingContext(Context);
	EXPECT_EQ(Step(), TEXT("C0"));
	EXPECT_TRUE(Input->IsPressed(EKeys::J));
	(*Player)->FlushPressedKeys();
	EXPECT_FALSE(Input->IsPressed(EKeys::J));
}
