// Round of a simulated player (SampleRound.h) for all tools: weapons and a saw first, then equipment, scanners, food, music and
// decorations.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/QPDecorationActor.h"
#include "Equipment/QPDowsingStick.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPGasMask.h"
#include "Equipment/QPHoverPack.h"
#include "Equipment/QPJetPack.h"
#include "Equipment/QPObjectScanner.h"
#include "Equipment/QPParachute.h"
#include "Equipment/QPResourceScanner.h"
#include "Equipment/QPTapeData.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPResourceNodeRepresentation.h"
#include "Player/QPPlayerController.h"
#include "Power/QPPowerConnectionComponent.h"
#include "SampleContent.h"
#include "SampleRound.h"
#include "Storage/QPBuildableStorage.h"

namespace
{
	/** Place with materials, a workbench, and two poles with a wire between them. */
	const FVector Ground(-5000, -9000, 0);
	const FVector BesideGround = Ground + FVector(0, 600, 0);
	const FVector BelowWire(-5000, -10500, 0);

	class FToolRound : public FSampleRound
	{
	public:
		explicit FToolRound(AQPPlayerController* player);

	private:
		void PlanSupplies();
		void PlanFlying();
		void PlanHands();
		void PlanPastimes();
		/** Adds steps that craft the item, equip it and use it. */
		void PlanTrying(const TCHAR* recipe, const TCHAR* item, const TCHAR* wish, TFunction<bool()> use, const TCHAR* told);
		/** Holds the key for the given number of seconds, releases it for the same time, and repeats this. */
		void Press(const FKey& key, float seconds) { Hold(key, FMath::Fmod(TaskTime, 2 * seconds) < seconds); }

		template <typename T>
		T* GetTool(EEquipmentSlot place = EEquipmentSlot::ES_ARMS) const
		{
			return Cast<T>(GetBody()->GetEquipmentInSlot(place));
		}
		const AActor* FindPole() const
		{
			return FindNearest(LoadSample<AActor>(TEXT("Power/Build_LowPole")), [](const AActor*) { return true; });
		}
		const UQPCharacterMovementComponent& GetMovement() const { return *GetBody()->GetQPMovementComponent(); }
		static TSubclassOf<UQPItemDescriptor> FindTool(const TCHAR* name)
		{
			return LoadSample<UQPItemDescriptor>(TEXT("Equipment"), name);
		}
	};

	const TSampleRoundCommand<FToolRound> PlayTools(TEXT("PlayToolRound"),
		TEXT("Lets your character make and try every tool, after PlayArmsRound and PlayWoodRound. For one player."));
}

FToolRound::FToolRound(AQPPlayerController* player) : FSampleRound(player)
{
	PlanRound(TEXT("PlayArmsRound"));
	Steps.Add({TEXT("go back to the camp"), [this] { return WalkTo(FVector(-500, 0, 0)); },
		[] { return FString(TEXT("goes back to the camp")); }});
	PlanRound(TEXT("PlayWoodRound"));
	PlanSupplies();
	PlanFlying();
	PlanHands();
	PlanPastimes();
}

void FToolRound::PlanSupplies()
{
	Steps.Add({TEXT("leave all at the ground for tools"),
		[this]
		{
			const AActor* const container = FindNearest<AQPBuildableStorage>(
				[](const AActor* thing) { return FVector::Dist(thing->GetActorLocation(), Ground) < 500; });
			if (!container)
			{
				WalkTo(BesideGround);
				return false;
			}
			// Empties the pockets first, because weapons would leave no room for the materials
			if (Open(container) && IsTimeToTry())
			{
				ClickForAll(GetPockets(), TEXT("Put"));
			}
			return GetOpened() && Count(GetPockets()) == 0;
		},
		[] { return FString(TEXT("puts everything into the container")); }});
	Steps.Add({TEXT("take what tools are made of"),
		[this]
		{
			const TCHAR* const parts[] = {TEXT("Desc_IronPlate"), TEXT("Desc_IronScrew"), TEXT("Desc_DryWood"), TEXT("Desc_Coal"),
				TEXT("Desc_Stone"), TEXT("Desc_RedBerry")};
			if (Open(Way.Goal.Get()) && IsTimeToTry())
			{
				for (const TCHAR* const part : parts)
				{
					Click(TEXT("Take ") + UQPItemDescriptor::GetItemName(FindItem(part)).ToString());
				}
			}
			return Count(GetPockets(), FindItem(TEXT("Desc_RedBerry"))) > 0;
		},
		[this] { return FString::Printf(TEXT("takes %s"), *List(GetPockets())); }});
}

void FToolRound::PlanTrying(const TCHAR* recipe, const TCHAR* item, const TCHAR* wish, TFunction<bool()> use, const TCHAR* told)
{
	const TSubclassOf<UQPItemDescriptor> tool = FindTool(item);
	PlanMaking(recipe, tool);
	Steps.Add({TEXT("put it on"), [this, tool] { return Wear(tool); },
		[tool] { return FString::Printf(TEXT("takes the %s"), *UQPItemDescriptor::GetItemName(tool).ToString().ToLower()); }});
	Steps.Add({wish, MoveTemp(use), [told] { return FString(told); }});
	Steps.Add({TEXT("take it off"),
		[this, tool]
		{
			// Releases the hook of the grapple. Otherwise, the player could hang just above the ground.
			if (!GetMovement().GetHookLocation().IsZero())
			{
				Tap(EKeys::RightMouseButton);
				return false;
			}
			return GetMovement().IsMovingOnGround() && TakeOff(tool);
		},
		[] { return FString(TEXT("takes it off")); }});
	Steps.Add({TEXT("throw it away"),
		[this, tool]
		{
			const bool isThere = Count(GetPockets(), tool) > 0;
			if (isThere)
			{
				ClickIn(EKeys::Tab, TEXT("Throw away ") + UQPItemDescriptor::GetItemName(tool).ToString());
			}
			return !isThere && CloseWindow();
		},
		[] { return FString(TEXT("needs it no more")); }});
}

void FToolRound::PlanFlying()
{
	const auto land = [this](bool hasFlown) { return hasFlown && GetMovement().IsMovingOnGround(); };
	PlanTrying(
		TEXT("Equipment/Recipe_BuildRocketPack"), TEXT("Desc_RocketPack"), TEXT("fly with it"),
		[this, land]
		{
			const AQPJetPack* const pack = GetTool<AQPJetPack>(EEquipmentSlot::ES_BACK);
			if (pack->GetSelectedConsumableType() != FindItem(TEXT("Desc_DryWood")))
			{
				if (OpenOwn(EKeys::Tab))
				{
					Choose(TEXT("Rocket Pack burns"), TEXT("Dry Wood"));
				}
				return false;
			}
			if (!CloseWindow())
			{
				return false;
			}
			Remembered |= int32(GetBody()->GetActorLocation().Z > 300);
			Hold(EKeys::SpaceBar, Remembered == 0 && (pack->GetCurrentFuel() > 0.3f || !GetMovement().IsMovingOnGround()));
			return land(Remembered != 0);
		},
		TEXT("lets it burn wood, flies with it, and lands"));
	Steps.Add({TEXT("forget the flight"),
		[this]
		{
			Remembered = 0;
			return true;
		},
		[] { return FString(TEXT("rests")); }});
	// Hovers high above the ground with a float pack, then replaces it by a parachute.
	PlanMaking(TEXT("Equipment/Recipe_SewParachute"), FindTool(TEXT("Desc_Parachute")));
	PlanTrying(
		TEXT("Equipment/Recipe_BuildFloatPack"), TEXT("Desc_FloatPack"), TEXT("hover, and come down by parachute"),
		[this, land]
		{
			constexpr double High = 2300;
			const AQPHoverPack* const pack = GetTool<AQPHoverPack>(EEquipmentSlot::ES_BACK);
			const AQPParachute* const parachute = GetTool<AQPParachute>(EEquipmentSlot::ES_BACK);
			Remembered |= int32(pack && pack->IsHoverActive() && GetBody()->GetActorLocation().Z > High);
			Remembered |= 2 * int32(parachute && parachute->IsDeployed());
			if (Remembered == 1)
			{
				Wear(FindTool(TEXT("Desc_Parachute")));
			}
			if (GetMovement().IsMovingOnGround())
			{
				Press(EKeys::SpaceBar, 5);
			}
			else
			{
				// Releases the key while a window is open, because the game ignores keys that were pressed before the window closed.
				Hold(EKeys::SpaceBar, !(Remembered & 2) && !GetWindow());
			}
			return land(Remembered == 3);
		},
		TEXT("hovers high above the poles, takes the parachute there, and comes down with it"));
}

void FToolRound::PlanHands()
{
	PlanTrying(
		TEXT("Equipment/Recipe_BendSpringBoots"), TEXT("Desc_SpringBoots"), TEXT("run with them"),
		[this]
		{
			constexpr double WithoutThem = 950;
			LookAtGround();
			Hold(EKeys::W, true);
			Hold(EKeys::LeftShift, TaskTime > 0.3f);
			return GetBody()->GetVelocity().Size2D() > WithoutThem;
		},
		TEXT("runs faster than anybody without them"));
	PlanTrying(
		TEXT("Equipment/Recipe_BendGrapple"), TEXT("Desc_Grapple"), TEXT("be pulled by the hook"),
		[this]
		{
			if (GetMovement().GetHookLocation().IsZero())
			{
				LookAt(FindPole()->GetActorLocation() + FVector(0, 0, 300));
				Tap(EKeys::LeftMouseButton);
				return false;
			}
			return GetBody()->GetVelocity().Size() > 300;
		},
		TEXT("is pulled to a pole"));
	PlanTrying(
		TEXT("Equipment/Recipe_BendWireGlider"), TEXT("Desc_WireGlider"), TEXT("glide along a wire"),
		[this]
		{
			if (!GetMovement().IsOnZipline())
			{
				if (!WalkTo(BelowWire))
				{
					return false;
				}
				const AActor* const pole = FindPole();
				const FVector end = pole->FindComponentByClass<UQPPowerConnectionComponent>()->GetComponentLocation();
				LookAt(FVector(GetBody()->GetActorLocation().X + 200, end.Y, end.Z));
				Press(EKeys::LeftMouseButton, 1);
				return false;
			}
			return GetBody()->GetVelocity().Size() > 200;
		},
		TEXT("glides along a wire"));
	PlanTrying(
		TEXT("Equipment/Recipe_CutDiviningRod"), TEXT("Desc_DiviningRod"), TEXT("find water"),
		[this] { return !GetTool<AQPDowsingStick>()->GetWaterLocation().IsZero(); }, TEXT("finds water"));
	PlanTrying(
		TEXT("Equipment/Recipe_SewProtectiveSuit"), TEXT("Desc_ProtectiveSuit"), TEXT("wear it"),
		[this] { return GetTool<AQPEquipment>(EEquipmentSlot::ES_BODY)->IsEquipped(); }, TEXT("wears it"));
	PlanMaking(TEXT("Equipment/Recipe_PackAirFilter"), FindTool(TEXT("Desc_AirFilter")));
	PlanTrying(
		TEXT("Equipment/Recipe_SewGasMask"), TEXT("Desc_GasMask"), TEXT("breathe gas through it"),
		[this]
		{
			// Waits in the gas until a filter is in use, then leaves.
			Remembered = !IsFirstTry() && (Remembered || GetTool<AQPGasMask>(EEquipmentSlot::ES_HEAD)->GetFilterCountdown() > 0);
			WalkTo(Remembered ? BesideGround : FVector(9000, -8700, 0));
			return Remembered && FVector::Dist2D(GetBody()->GetActorLocation(), BesideGround) < 500;
		},
		TEXT("breathes through a filter, amid gas"));
	PlanTrying(
		TEXT("Equipment/Recipe_BuildThingScanner"), TEXT("Desc_ThingScanner"), TEXT("look for another kind"),
		[this]
		{
			const AQPObjectScanner* const scanner = GetTool<AQPObjectScanner>();
			if (IsFirstTry())
			{
				Remembered = int32(scanner->GetCurrentScannableDescriptor()->GetUniqueID());
			}
			Tap(EKeys::LeftMouseButton);
			return int32(scanner->GetCurrentScannableDescriptor()->GetUniqueID()) != Remembered;
		},
		TEXT("looks for another kind of thing"));
	Steps.Add({TEXT("find iron"),
		[this]
		{
			const AQPResourceScanner* const scanner = GetBody()->GetResourceScanner();
			if (!CloseWindow(scanner))
			{
				return false;
			}
			// Holds I for a second, which opens the scanner's menu. Key 1 then chooses iron.
			Press(EKeys::I, 1);
			if (GetWindow())
			{
				Tap(EKeys::One);
			}
			TArray<UQPActorRepresentation*> marks;
			AQPActorRepresentationManager::Get(GetBody())->GetAllActorRepresentations(marks);
			return marks.ContainsByPredicate(
				[](const UQPActorRepresentation* mark) { return mark->IsA<UQPResourceNodeRepresentation>(); });
		},
		[] { return FString(TEXT("chooses iron, and sees on the compass where it is")); }});
}

void FToolRound::PlanPastimes()
{
	PlanTakingInHand(FindItem(TEXT("Desc_RedBerry")));
	Steps.Add({TEXT("eat a berry"),
		[this]
		{
			const UQPInventoryComponent* const hands = GetBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
			Remembered = IsFirstTry() ? Count(hands) : Remembered;
			Tap(EKeys::LeftMouseButton);
			return Count(hands) < Remembered;
		},
		[] { return FString(TEXT("eats a berry")); }});
	PlanMaking(TEXT("Equipment/Recipe_FormClayFigure"), FindItem(TEXT("Desc_ClayFigure")));
	PlanTakingInHand(FindItem(TEXT("Desc_ClayFigure")));
	const auto findFigure = [this] { return FindNearest<AQPDecorationActor>(); };
	Steps.Add({TEXT("put up a figure"),
		[this, findFigure]
		{
			LookAtGround();
			Tap(EKeys::LeftMouseButton);
			return findFigure() != nullptr;
		},
		[] { return FString(TEXT("puts up a clay figure")); }});

	PlanMaking(TEXT("Equipment/Recipe_BuildMusicBox"), FindTool(TEXT("Desc_MusicBox")));
	PlanTakingInHand(FindTool(TEXT("Desc_MusicBox")));
	const auto getBox = [this]() -> AQPBoomBoxPlayer*
	{
		const AQPEquipmentBoomBox* const equipment = GetTool<AQPEquipmentBoomBox>();
		return equipment ? equipment->GetBoomBoxPlayer() : nullptr;
	};
	Steps.Add({TEXT("put in a tape"),
		[this, getBox]
		{
			if (!GetWindow())
			{
				Tap(EKeys::R);
			}
			else if (IsTimeToTry())
			{
				Click(TEXT("Play Songs of the Camp"));
			}
			return getBox() && getBox()->GetCurrentTape();
		},
		[] { return FString(TEXT("puts a tape into the music box")); }});
	Steps.Add({TEXT("play a song"),
		[this, getBox]
		{
			if (CloseWindow() && getBox() && !getBox()->IsPlaybackEnabled())
			{
				Tap(EKeys::LeftMouseButton);
			}
			return getBox() && getBox()->IsPlaybackEnabled();
		},
		[] { return FString(TEXT("plays a song")); }});
	const auto findBox = [this]
	{ return FindNearest<AQPBoomBoxPlayer>([](const AQPBoomBoxPlayer* box) { return box->GetMode() == EBoomBoxMode::Static; }); };
	Steps.Add({TEXT("put the box down"),
		[this, findBox]
		{
			// Looks at free ground, because the box cannot stand where an earlier step has put a clay figure.
			const FVector here = GetBody()->GetActorLocation();
			const FVector away =
				Way.Goal.IsValid() ? (here - Way.Goal->GetActorLocation()).GetSafeNormal2D() : FVector::ForwardVector;
			LookAt(here + away * 150 - FVector(0, 0, 98));
			Tap(EKeys::RightMouseButton);
			return findBox() && findBox()->IsPlaybackEnabled();
		},
		[] { return FString(TEXT("puts the box down, and it plays on")); }});
	Steps.Add({TEXT("take it along"),
		[this, findBox, getBox]
		{
			Use(findBox());
			return getBox() && getBox()->IsPlaybackEnabled();
		},
		[] { return FString(TEXT("takes it along, and it still plays")); }});
}
