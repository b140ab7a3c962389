#include "AssetRegistry/IAssetRegistry.h"
#include "Common/QPUseableInterface.h"
#include "Components/EditableText.h"
#include "Components/PanelWidget.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "JoinedPlayers.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "Vehicles/QPTargetPoint.h"

// Every key and button that players press has a visible effect, or the screen says why it has none.

namespace
{
	/** State of Ann's inventory. It decides which actions are possible. */
	enum class EPockets : uint8
	{
		Empty,
		Full
	};
	void PrintTo(EPockets pockets, std::ostream* out)
	{
		*out << (pockets == EPockets::Empty ? "EmptyPockets" : "FullPockets");
	}

	class Buttons : public FJoinedPlayersTest, public testing::WithParamInterface<EPockets>
	{
	protected:
		Buttons() : FJoinedPlayersTest(TEXT("FlatGround")), Ann(Join(TEXT("Ann"))) {}

		/** Returns null if the building cannot stand alone. */
		AActor* Build(UClass* type)
		{
			const FTransform place(FVector(3000, 0, 50));
			AActor* const thing = Bench.Server->SpawnActorDeferred<AActor>(type, place);
			if (IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(thing))
			{
				const FVector way(1500, 0, 0);
				*line->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
			}
			if (AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(thing))
			{
				lift->SetTopTransform(FTransform(FVector(0, 0, 400)));
			}
			thing->FinishSpawning(place);
			const TWeakObjectPtr<AActor> there = thing;
			Bench.Step(8);
			return there.Get();
		}
		void FillPockets()
		{
			UQPInventoryComponent* const pockets = FindBodyOnServer(Bench, Ann)->GetInventory();
			pockets->Empty();
			const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
			for (int32 slot = 0; slot < pockets->GetSizeLinear() && GetParam() == EPockets::Full; ++slot)
			{
				pockets->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(plate), plate));
			}
		}
		bool HasWindow() const { return GetController(Ann)->GetGameUI()->HasActiveInteractWidget(); }
		/** Returns true if the screen changes within two seconds, or a little later on a bad connection. */
		bool IsAnswered(const FString& before)
		{
			const auto hasChanged = [&] { return ReadScreen(Ann) != before; };
			if (!Bench.StepUntil(hasChanged, 2.f))
			{
				Bench.Settle(0);
			}
			return hasChanged();
		}

		bool IsAnsweredWhileHeld(const FKey& key, const FString& before)
		{
			Ann.GetScreen().Press(key);
			const bool isAnswered = IsAnswered(before);
			Ann.GetScreen().Release(key);
			return isAnswered;
		}

		/** Presses a button, or selects another option of a choice. Returns false if the screen does not change. */
		bool Press(UWidget& control)
		{
			if (const USampleChoice* const choice = Cast<USampleChoice>(&control))
			{
				const FString before = ReadScreen(Ann);
				const FString first = choice->GetOptionAtIndex(0);
				const FString option =
					choice->GetSelectedOption() == first && choice->GetOptionCount() > 1 ? choice->GetOptionAtIndex(1) : first;
				Ann.Do([&] { ChooseOnScreen(*choice, option); });
				return choice->GetSelectedOption() == option || IsAnswered(before);
			}
			for (UWidget* const other : FindControls(*GetBaseUI(Ann)))
			{
				UEditableText* const line = Cast<UEditableText>(other);
				if (line && line->GetParent() == control.GetParent())
				{
					Ann.Do([&] { line->SetText(FText::FromString(TEXT("7"))); });
				}
			}
			const FString before = ReadScreen(Ann);
			Ann.Do([&] { control.SetUserFocus(GetController(Ann)); });
			Ann.GetScreen().Tap(EKeys::Enter);
			return IsAnswered(before) || IsAnsweredWhileHeld(EKeys::Enter, before);
		}
		/** Presses a button after the last news has left the screen, because the button may show the same news. */
		bool PressAgain(const FString& button)
		{
			Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("News \"")); }, 20.f);
			UWidget* const control = FindOnScreen(*GetBaseUI(Ann), button);
			return control && Press(*control);
		}
		/** Presses everything that the open window offers once, including what appears meanwhile. */
		void PressAll(const FString& name)
		{
			Bench.Step(8);
			const UQPInteractWidget* const window =
				GetController(Ann)->GetGameUI()->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass());
			const UPanelWidget* const entries = Cast<UPanelWidget>(window->GetWidgetFromName(TEXT("Entries")));
			EXPECT_TRUE(!entries || Bench.StepUntil([&] { return entries->GetChildrenCount() > 0; }))
				<< name << " has an empty window";
			// Does not press "Sort", because nothing changes if the inventory is already sorted.
			TSet<FString> pressed = {TEXT("Sort")};
			UWidget* next = nullptr;
			do
			{
				Bench.Step(8);
				next = nullptr;
				for (UWidget* const control : HasWindow() ? FindControls(*GetBaseUI(Ann)) : TArray<UWidget*>())
				{
					const FString name = GetControlName(*control);
					// The first crate of the packing game is square, so nobody sees whether it was rotated.
					const bool isSquare = name == TEXT("Rotate") && !pressed.Contains(TEXT("Drop"));
					const bool isNew = !control->IsA<UEditableText>() && !pressed.Contains(name) && !isSquare;
					next = !next && isNew ? control : next;
				}
				const FString button = next ? GetControlName(*next) : FString();
				pressed.Add(button);
				EXPECT_TRUE(!next || Press(*next) || PressAgain(button)) << name << " says nothing to \"" << button << "\"\n"
																		 << ReadScreen(Ann);
			} while (next);
		}

		void Close()
		{
			// The first Escape may only close a question in front of the window.
			for (int32 attempt = 0; attempt < 2 && HasWindow(); ++attempt)
			{
				Ann.GetScreen().Tap(EKeys::Escape);
				Bench.Step(8);
			}
			EXPECT_FALSE(HasWindow()) << ReadScreen(Ann);
		}

		FNetMachine& Ann;
	};
}

TEST_P(Buttons, OfUsableActorsAlwaysRespond)
{
	TSet<FTopLevelAssetPath> names;
	IAssetRegistry::GetChecked().GetDerivedClassNames({AActor::StaticClass()->GetClassPathName()}, names);
	int32 numWindows = 0;
	for (const FTopLevelAssetPath& path : names)
	{
		UClass* const type = path.ToString().StartsWith(TEXT("/Game/")) ? LoadClass<AActor>(nullptr, *path.ToString()) : nullptr;
		// Route points are visible only to a player who records a truck's route.
		if (!type || type->HasAnyClassFlags(CLASS_Abstract) || !type->ImplementsInterface(UQPUseableInterface::StaticClass()) ||
			type->IsChildOf<AQPTargetPoint>())
		{
			continue;
		}
		const TWeakObjectPtr<AActor> thing = Build(type);
		const FString name = type->GetName();
		if (thing.IsValid() && IQPUseableInterface::Execute_IsUseable(thing.Get()))
		{
			FillPockets();
			LookAtThing(Bench, Ann, thing.Get());
			const FString before = ReadScreen(Ann);
			// Some belts and machines have no window, and the screen does not offer to use them.
			const bool isOffered = before.Contains(TEXT(" E to "));
			EXPECT_TRUE(!isOffered || IsAnsweredWhileHeld(EKeys::E, before)) << name << " says nothing to whoever uses it\n"
																			 << before;
			if (HasWindow())
			{
				++numWindows;
				PressAll(name);
			}
		}
		Close();
		Bench.Settle(0);
		const AQPCharacterPlayer* const body = FindBodyOnServer(Bench, Ann);
		if (body->GetDrivenVehicle())
		{
			Ann.GetScreen().Tap(EKeys::E);
			EXPECT_TRUE(Bench.StepUntil([&] { return !body->GetDrivenVehicle(); })) << "nobody gets out of " << name;
			// For a moment, the server still takes the vehicle's camera for her eyes.
			Bench.Settle(0);
		}
		if (thing.IsValid())
		{
			thing->Destroy();
		}
	}
	EXPECT_GT(numWindows, 50);
}

TEST_P(Buttons, OfInventoryCodexAndMapAlwaysRespond)
{
	for (const FKey& key : {EKeys::Tab, EKeys::O, EKeys::M})
	{
		FillPockets();
		Bench.Settle(8);
		Ann.GetScreen().Tap(key);
		Bench.Step(8);
		ASSERT_TRUE(HasWindow()) << key.GetFName();
		PressAll(key.ToString());
		Close();
	}
}
INSTANTIATE_TEST_SUITE_P(Pockets, Buttons, testing::Values(EPockets::Empty, EPockets::Full), testing::PrintToStringParamName());
