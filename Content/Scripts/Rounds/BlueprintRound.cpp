// Rounds of two simulated players (SampleRound.h) for blueprints: one player designs a smelting line, the other builds it elsewhere and
// dismantles it again.

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildableWire.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "YardRound.h"

namespace
{
	const TCHAR* const BlueprintName = TEXT("Melting line");
	const TCHAR* const Description = TEXT("Melts iron ore");

	// `Room` is the location of the blueprint designer. The other values are relative to it.

	const FVector Room(4000, 0, 0);
	constexpr double Row = -1300;
	constexpr double Path = -1850;
	constexpr double Floor = 100;
	const FVector Source(-1200, Row, Floor);
	const FVector Smelter(0, Row, Floor);
	const FVector Target(1200, Row, Floor);
	const FVector Pole(600, Row - 200, Floor);
	const FVector Sign(-600, Row - 200, Floor);
	const FVector Terminal(-1700, 0, 80);

	const TCHAR* const WireRecipe = TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C");
	const FKey FireKey = EKeys::LeftMouseButton;
	const FKey TakeDownKey = EKeys::F;
	const FKey ModeKey = EKeys::R;

	TSubclassOf<UQPItemDescriptor> Ore()
	{
		return FSamplePerson::FindItem(TEXT("Desc_IronOre"));
	}

	class FBlueprintRound : public FYardRound
	{
	public:
		explicit FBlueprintRound(AQPPlayerController* player);

	private:
		void PlanDrawing();
		void PlanMachine(const TCHAR* recipe, const TCHAR* name, const FVector& place);
		void PlanBelt(const FVector& from, const FVector& to);
		void PlanSettings();
		void PlanSaving();
		/** Returns true once the terminal's window is open. */
		bool OpenTerminal(const AQPBuildableBlueprintDesigner& room);

		AQPBuildableBlueprintDesigner* FindRoom() const { return FindNearest<AQPBuildableBlueprintDesigner>(); }
		template <typename T = AQPBuildableFactory>
		T* Find(const FVector& place) const
		{
			return static_cast<T*>(FindStation(Room + place));
		}
		AQPBuildableWidgetSign* FindSign() const
		{
			const TObjectPtr<AQPBuildable>* const sign = FindRoom()->GetBuildables().FindByPredicate(
				[](const AQPBuildable* thing) { return Cast<AQPBuildableWidgetSign>(thing); });
			return sign ? static_cast<AQPBuildableWidgetSign*>(sign->Get()) : nullptr;
		}
		/** Returns a click on `aim`. The player stands outside the room, at `x` along its X axis. */
		FClick From(double x, const FVector& aim) const { return {Yard + Room + FVector(x, Path, 0), aim}; }
	};

	/** Builds the blueprint that another player has designed. */
	class FBuilderRound : public FYardRound
	{
	public:
		explicit FBuilderRound(AQPPlayerController* player);

	private:
		void PlanBuilding();
		void PlanUse();
		void PlanTakingDown();

		AQPBlueprintProxy* FindProxy() const { return FindNearest<AQPBlueprintProxy>(); }
		/** Returns the last building of this type in the blueprint's list of buildings. */
		template <typename T>
		T* FindMember() const
		{
			T* found = nullptr;
			const AQPBlueprintProxy* const proxy = FindProxy();
			for (AQPBuildable* const member : proxy ? proxy->GetBuildables() : TArray<TObjectPtr<AQPBuildable>>())
			{
				T* const match = Cast<T>(member);
				found = match ? match : found;
			}
			return found;
		}
		/** Returns the container into which the blueprint's smelter puts its ingots. */
		AQPBuildableStorage* FindTarget() const;

		int32 NumPlates = 0;
		int32 NumOre = 0;
	};

	const TSampleRoundCommand<FBlueprintRound> PlayBlueprint(
		TEXT("PlayBlueprintRound"), TEXT("Lets your character design a blueprint that smelts iron, and save it."));
	const TSampleRoundCommand<FBuilderRound> PlayBuilder(
		TEXT("PlayBlueprintBuilderRound"), TEXT("Waits until another player has finished PlayBlueprintRound. Then your character "
												"builds that blueprint, uses it and dismantles it."));
}

// Player who designs the blueprint

FBlueprintRound::FBlueprintRound(AQPPlayerController* player) : FYardRound(player, FVector(3000, 10000, 0))
{
	PlanFindingSupplies();
	Steps.Add({TEXT("builds a drafting room"), [this]
		{
			Build(TEXT("/Game/Blueprints/Recipe_BuildDraftingRoom.Recipe_BuildDraftingRoom_C"),
				{{Yard + FVector(1000, 0, 0), Yard + Room}});
			return FindRoom() && FindRoom()->GetStorage();
		}});
	PlanDrawing();
	PlanSettings();
	PlanSaving();
}

void FBlueprintRound::PlanMachine(const TCHAR* recipe, const TCHAR* name, const FVector& place)
{
	Steps.Add({TEXT("puts a machine into the room"),
		[this, recipe, place]
		{
			Build(recipe, {From(place.X, Yard + Room + place)});
			return Find(place) && FindRoom()->GetBuildables().Contains(Find(place));
		},
		[name] { return FString::Printf(TEXT("puts %s into it"), name); }});
}

void FBlueprintRound::PlanBelt(const FVector& from, const FVector& to)
{
	Steps.Add({TEXT("lays a belt in it"), [this, from, to]
		{
			constexpr double Aside = 300;
			const auto getClick = [&](const UQPFactoryConnectionComponent* port)
			{
				return From(port->GetConnectorLocation().X + port->GetConnectorNormal().X * Aside - (Yard + Room).X,
					port->GetConnectorLocation());
			};
			const UQPFactoryConnectionComponent* const input = FindPort(Find(to), EFactoryConnectionDirection::FCD_INPUT);
			Build(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"),
				{getClick(FindPort(Find(from), EFactoryConnectionDirection::FCD_OUTPUT)), getClick(input)});
			return input->IsConnected();
		}});
}

void FBlueprintRound::PlanDrawing()
{
	static const TCHAR* const Container = TEXT("/Game/Recipes/Recipe_BuildSmallContainer.Recipe_BuildSmallContainer_C");
	PlanMachine(Container, TEXT("a container"), Source);
	PlanMachine(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"), TEXT("a smelter"), Smelter);
	PlanMachine(Container, TEXT("another container"), Target);
	PlanBelt(Source, Smelter);
	PlanBelt(Smelter, Target);
	Steps.Add({TEXT("puts up a pole in it, with a wire to the smelter"), [this]
		{
			const FVector top(0, 0, 250);
			Build(WireRecipe, {From(Smelter.X, Yard + Room + Smelter + top), From(Pole.X - 200, Yard + Room + Pole)});
			const TArray<TObjectPtr<AQPBuildable>>& drawn = FindRoom()->GetBuildables();
			return drawn.ContainsByPredicate([](const AQPBuildable* thing) { return Cast<AQPBuildablePowerPole>(thing); }) &&
				   drawn.ContainsByPredicate([](const AQPBuildable* thing) { return Cast<AQPBuildableWire>(thing); });
		}});
	Steps.Add({TEXT("puts up a sign in it"), [this]
		{
			const FVector top(0, 0, 150);
			Build(TEXT("/Game/Signs/Recipe_BuildSmallSign.Recipe_BuildSmallSign_C"),
				{From(Sign.X, Yard + Room + Sign), From(Sign.X, Yard + Room + Sign + top)});
			return FindSign() != nullptr;
		}});
}

void FBlueprintRound::PlanSettings()
{
	Steps.Add({TEXT("paints the smelter red"), [this]
		{
			constexpr float UntilItIsSeen = 0.5f;
			const TSubclassOf<UQPCustomizationRecipe> red = LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red"));
			LookAt(Yard + Room + Smelter + FVector(0, 0, 150));
			LookTime = TakePaint(red) ? LookTime + DeltaSeconds : 0.f;
			if (LookTime > UntilItIsSeen && WalkTo(Yard + Room + FVector(Smelter.X, Path, 0)))
			{
				LookAt(Yard + Room + Smelter + FVector(0, 0, 150));
				Tap(FireKey);
			}
			return Find(Smelter)->GetCustomizationData_Native().SwatchDesc ==
				   UQPCustomizationRecipe::GetCustomizationDescriptor(red).Get();
		}});
	Steps.Add({TEXT("writes on the sign"),
		[this]
		{
			AQPBuildableWidgetSign* const sign = FindSign();
			FPrefabSignData data;
			sign->GetSignPrefabData(data);
			const bool isWritten = data.TextElementData.FindRef(TEXT("Title")) == BlueprintName;
			if (!isWritten && OpenWindow(sign) && IsTimeToTry())
			{
				WriteAndClick(BlueprintName, TEXT("WriteTitle"));
			}
			return isWritten;
		},
		[] { return FString::Printf(TEXT("writes '%s' on the sign"), BlueprintName); }});
	Steps.Add({TEXT("sets it to iron"), [this]
		{
			AQPBuildableManufacturer* const smelter = Find<AQPBuildableManufacturer>(Smelter);
			const TSubclassOf<UQPRecipe> smelt = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
			if (Open(smelter) && IsTimeToTry())
			{
				Choose(TEXT("Make"), UQPRecipe::GetRecipeName(smelt).ToString());
			}
			return smelter->GetCurrentRecipe() == smelt;
		}});
	Steps.Add({TEXT("stocks the container"),
		[this]
		{
			const AQPBuildableStorage* const source = Find<AQPBuildableStorage>(Source);
			if (Open(source) && IsTimeToTry())
			{
				Click(TEXT("Put Iron Ore"));
			}
			return Count(source->GetStorageInventory(), Ore()) > 0;
		},
		[this]
		{
			return FString::Printf(
				TEXT("stocks the container with %s"), *List(Find<AQPBuildableStorage>(Source)->GetStorageInventory()));
		}});
}

bool FBlueprintRound::OpenTerminal(const AQPBuildableBlueprintDesigner& room)
{
	const UQPInteractWidget* const window = GetWindow();
	if (window && window->mInteractObject == &room && GetRequests()->GetOpened() == &room)
	{
		HoldUse(false);
		return true;
	}
	// Uses the room at its terminal, because the center of the room is out of reach.
	if (CloseWindow(&room) && (window || WalkTo(Yard + Room + Terminal - FVector(150, 0, 0))))
	{
		constexpr float Moment = 1.f;
		LookAt(Yard + Room + Terminal);
		LookTime += DeltaSeconds;
		HoldUse(Sees(&room) && FMath::Fmod(LookTime, 2 * Moment) > Moment);
	}
	return false;
}

void FBlueprintRound::PlanSaving()
{
	Steps.Add({TEXT("saves the drawing"),
		[this]
		{
			const AQPBuildableBlueprintDesigner* const room = FindRoom();
			// Confirms that the drawing replaces the one of an earlier round.
			if (OpenTerminal(*room) && IsTimeToTry() && !Click(TEXT("Okay")))
			{
				WriteBeside(TEXT("Save as"), BlueprintName);
			}
			return room->GetCurrentBlueprintRecord().BlueprintName == BlueprintName;
		},
		[this]
		{ return FString::Printf(TEXT("saves %d buildings as '%s'"), FindRoom()->GetBuildables().Num(), BlueprintName); }});
	Steps.Add({TEXT("describes the drawing"),
		[this]
		{
			const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Player->GetWorld());
			const UQPBlueprintDescriptor* const drawing = blueprints->GetBlueprintDescriptorByName(BlueprintName);
			const bool isDescribed = drawing && drawing->GetDescriptorAsRecord().BlueprintDescription == Description;
			if (!isDescribed && OpenTerminal(*FindRoom()) && IsTimeToTry())
			{
				Click(FString(TEXT("More about ")) + BlueprintName);
				WriteBeside(TEXT("Describe it"), Description);
			}
			return isDescribed;
		},
		[] { return FString::Printf(TEXT("describes it: %s"), Description); }});
}

// Simulated player who builds the saved blueprint

FBuilderRound::FBuilderRound(AQPPlayerController* player) : FYardRound(player, FVector(3000, 18000, 0))
{
	PlanFindingSupplies();
	PlanBuilding();
	PlanUse();
	PlanTakingDown();
}

AQPBuildableStorage* FBuilderRound::FindTarget() const
{
	const AQPBuildableManufacturer* const smelter = FindMember<AQPBuildableManufacturer>();
	const UQPFactoryConnectionComponent* const output =
		smelter ? FindPort(smelter, EFactoryConnectionDirection::FCD_OUTPUT) : nullptr;
	const AQPBlueprintProxy* const proxy = FindProxy();
	for (AQPBuildable* const member : output ? proxy->GetBuildables() : TArray<TObjectPtr<AQPBuildable>>())
	{
		// Finds the container that stands in front of the smelter's output.
		AQPBuildableStorage* const container = Cast<AQPBuildableStorage>(member);
		if (container && (container->GetActorLocation() - smelter->GetActorLocation() | output->GetConnectorNormal()) > 0)
		{
			return container;
		}
	}
	return nullptr;
}

void FBuilderRound::PlanBuilding()
{
	Steps.Add({TEXT("waits for the blueprint"),
		[this]
		{
			const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Player->GetWorld());
			const UQPBlueprintDescriptor* const blueprint =
				blueprints ? blueprints->GetBlueprintDescriptorByName(BlueprintName) : nullptr;
			// Prevents a timeout of this step, because the other player may need a long time to design the blueprint.
			TaskTime = 0.f;
			return blueprint && blueprint->GetRecipeRequirementsAreMet();
		},
		[] { return FString::Printf(TEXT("hears of '%s'"), BlueprintName); }});
	Steps.Add({TEXT("takes it, and turns it"), [this]
		{
			constexpr int32 Turn = 90;
			LookAt(Yard + FVector(4500, 0, 0));
			const AQPHologram* const preview = GetPreview();
			if (!preview)
			{
				TakeIntoGun(BlueprintName);
				return false;
			}
			const bool isTurned = preview->GetScrollRotateValue() == Turn;
			Hold(EKeys::MouseScrollUp, !isTurned && !HeldKeys.Contains(EKeys::MouseScrollUp));
			return isTurned;
		}});
	Steps.Add({TEXT("builds the blueprint"),
		[this]
		{
			if (IsFirstTry())
			{
				NumPlates = Count(GetPockets(), Plate());
				NumOre = Count(GetPockets(), Ore());
			}
			const AQPBlueprintProxy* const proxy = FindProxy();
			if (!proxy)
			{
				Build(TEXT("/Game/Blueprints/Recipe_PlaceBlueprint.Recipe_PlaceBlueprint_C"),
					{{Yard + FVector(2500, 0, 0), Yard + FVector(4500, 0, 0)}});
				return false;
			}
			return FindTarget() && !proxy->GetBuildables().ContainsByPredicate(
									   [](const AQPBuildable* member) { return !member || member->IsHidden(); });
		},
		[this] { return FString::Printf(TEXT("builds it, and has %s left"), *List(GetPockets())); }});
}

void FBuilderRound::PlanUse()
{
	Steps.Add({TEXT("gives it power"), [this]
		{
			const FVector top(0, 0, 250);
			const FVector aside(-400, 0, 0);
			const AActor* const own = FindMember<AQPBuildablePowerPole>();
			const FVector yardPole = Yard + FVector(0, 1800, 0);
			Build(WireRecipe,
				{{yardPole + aside, yardPole + top}, {own->GetActorLocation() + aside, own->GetActorLocation() + top}});
			return FindMember<AQPBuildableManufacturer>()->HasPower();
		}});
	Steps.Add({TEXT("sees ingots arrive"), [this] { return Open(FindTarget()) && Count(GetOpened(), Ingot()) > 0; },
		[this] { return FString::Printf(TEXT("finds %s in its container"), *List(GetOpened())); }});
}

void FBuilderRound::PlanTakingDown()
{
	Steps.Add({TEXT("takes it down as one"),
		[this]
		{
			constexpr float UntilItIsSeen = 0.5f;
			const AQPBuildGun* const gun = GetBody()->GetBuildGun();
			const AActor* const smelter = FindMember<AQPBuildableManufacturer>();
			if (!smelter)
			{
				Hold(FireKey, false);
				return !FindProxy() && Count(GetPockets(), Plate()) >= NumPlates;
			}
			const bool isReady =
				gun->GetCurrentBuildGunMode() == LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_DismantleBlueprints"));
			if (!CloseWindow())
			{
				return false;
			}
			LookAt(smelter->GetActorLocation() + FVector(0, 0, 150));
			const bool isTakingDown = gun->IsInState(EBuildGunState::BGS_DISMANTLE);
			if (!isTakingDown)
			{
				Tap(TakeDownKey);
			}
			// The key has to be held until the build gun shows the next mode.
			Hold(ModeKey, isTakingDown && !isReady);
			LookTime = isReady ? LookTime + DeltaSeconds : 0.f;
			Hold(FireKey, LookTime > UntilItIsSeen);
			return false;
		},
		[this] { return FString::Printf(TEXT("takes it down as one, and has %s"), *List(GetPockets())); }});
}
