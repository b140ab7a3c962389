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
		void PlanTrying(const TCHAR* recipe, const TCHAR* item, const TCHAR* name, TFunction<bool()> use);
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
	Steps.Add({TEXT("goes back to the camp"), [this] { return WalkTo(FVector(-500, 0, 0)); }});
	PlanRound(TEXT("PlayWoodRound"));
	PlanSupplies();
	PlanFlying();
	PlanHands();
	PlanPastimes();
}

void FToolRound::PlanSupplies()
{
	Steps.Add({TEXT("puts everything into the container"), [this]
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
		}});
	Steps.Add({TEXT("takes what tools are made of"),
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

void FToolRound::PlanTrying(const TCHAR* recipe, const TCHAR* item, const TCHAR* name, TFunction<bool()> use)
{
	const TSubclassOf<UQPItemDescriptor> tool = FindTool(item);
	PlanMaking(recipe, tool);
	Steps.Add({TEXT("puts it on"), [this, tool] { return Wear(tool); },
		[tool] { return FString::Printf(TEXT("takes the %s"), *UQPItemDescriptor::GetItemName(tool).ToString().ToLower()); }});
	Steps.Add({name, MoveTemp(use)});
	Steps.Add({TEXT("takes it off"), [this, tool]
		{
			// Releases the hook of the grapple. Otherwise, the player could hang just above the ground.
			if (!GetMovement().GetHookLocation().IsZero())
			{
				Tap(EKeys::RightMouseButton);
				return false;
			}
			return GetMovement().IsMovingOnGround() && TakeOff(tool);
		}});
	Steps.Add({TEXT("throws it away"), [this, tool]
		{
			const bool isThere = Count(GetPockets(), tool) > 0;
			if (isThere)
			{
				ClickIn(EKeys::Tab, TEXT("Throw away ") + UQPItemDescriptor::GetItemName(tool).ToString());
			}
			return !isThere && CloseWindow();
		}});
}

void FToolRound::PlanFlying()
{
	const auto land = [this](bool hasFlown) { return hasFlown && GetMovement().IsMovingOnGround(); };
	PlanTrying(TEXT("Equipment/Recipe_BuildRocketPack"), TEXT("Desc_RocketPack"),
		TEXT("lets it burn wood, flies with it, and lands"),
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
			if (Remembered == 0 && GetMovement().IsMovingOnGround() && pack->GetCurrentFuel() > 0.3f)
			{
				// Does not hold the key, because that would not repeat a jump that has ended within one long frame.
				Tap(EKeys::SpaceBar);
			}
			else
			{
				Hold(EKeys::SpaceBar, Remembered == 0 && !GetMovement().IsMovingOnGround());
			}
			return land(Remembered != 0);
		});
	Steps.Add({TEXT("rests"), [this]
		{
			Remembered = 0;
			return true;
		}});
	// Hovers high above the ground with a float pack, then replaces it by a parachute.
	PlanMaking(TEXT("Equipment/Recipe_SewParachute"), FindTool(TEXT("Desc_Parachute")));
	PlanTrying(TEXT("Equipment/Recipe_BuildFloatPack"), TEXT("Desc_FloatPack"),
		TEXT("hovers high above the poles, takes the parachute there, and comes down with it"),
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
		});
}

void FToolRound::PlanHands()
{
	PlanTrying(TEXT("Equipment/Recipe_BendSpringBoots"), TEXT("Desc_SpringBoots"), TEXT("runs faster than anybody without them"),
		[this]
		{
			constexpr double WithoutThem = 950;
			LookAtGround();
			Hold(EKeys::W, true);
			Hold(EKeys::LeftShift, TaskTime > 0.3f);
			return GetBody()->GetVelocity().Size2D() > WithoutThem;
		});
	PlanTrying(TEXT("Equipment/Recipe_BendGrapple"), TEXT("Desc_Grapple"), TEXT("is pulled to a pole"),
		[this]
		{
			if (GetMovement().GetHookLocation().IsZero())
			{
				LookAt(FindPole()->GetActorLocation() + FVector(0, 0, 300));
				Tap(EKeys::LeftMouseButton);
				return false;
			}
			return GetBody()->GetVelocity().Size() > 300;
		});
	PlanTrying(TEXT("Equipment/Recipe_BendWireGlider"), TEXT("Desc_WireGlider"), TEXT("glides along a wire"),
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
		});
	PlanTrying(TEXT("Equipment/Recipe_CutDiviningRod"), TEXT("Desc_DiviningRod"), TEXT("finds water"),
		[this] { return !GetTool<AQPDowsingStick>()->GetWaterLocation().IsZero(); });
	PlanTrying(TEXT("Equipment/Recipe_SewProtectiveSuit"), TEXT("Desc_ProtectiveSuit"), TEXT("wears it"),
		[this] { return GetTool<AQPEquipment>(EEquipmentSlot::ES_BODY)->IsEquipped(); });
	PlanMaking(TEXT("Equipment/Recipe_PackAirFilter"), FindTool(TEXT("Desc_AirFilter")));
	PlanTrying(TEXT("Equipment/Recipe_SewGasMask"), TEXT("Desc_GasMask"), TEXT("breathes through a filter, amid gas"),
		[this]
		{
			// Waits in the gas until a filter is in use, then leaves.
			Remembered = !IsFirstTry() && (Remembered || GetTool<AQPGasMask>(EEquipmentSlot::ES_HEAD)->GetFilterCountdown() > 0);
			WalkTo(Remembered ? BesideGround : FVector(9000, -8700, 0));
			return Remembered && FVector::Dist2D(GetBody()->GetActorLocation(), BesideGround) < 500;
		});
	PlanTrying(TEXT("Equipment/Recipe_BuildThingScanner"), TEXT("Desc_ThingScanner"), TEXT("looks for another kind of thing"),
		[this]
		{
			const AQPObjectScanner* const scanner = GetTool<AQPObjectScanner>();
			if (IsFirstTry())
			{
				Remembered = int32(scanner->GetCurrentScannableDescriptor()->GetUniqueID());
			}
			Tap(EKeys::LeftMouseButton);
			return int32(scanner->GetCurrentScannableDescriptor()->GetUniqueID()) != Remembered;
		});
	Steps.Add({TEXT("chooses iron, and sees on the compass where it is"), [this]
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
		}});
}

void FToolRound::PlanPastimes()
{
	PlanTakingInHand(FindItem(TEXT("Desc_RedBerry")));
	Steps.Add({TEXT("eats a berry"), [this]
		{
			const UQPInventoryComponent* const hands = GetBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
			Remembered = IsFirstTry() ? Count(hands) : Remembered;
			Tap(EKeys::LeftMouseButton);
			return Count(hands) < Remembered;
		}});
	PlanMaking(TEXT("Equipment/Recipe_FormClayFigure"), FindItem(TEXT("Desc_ClayFigure")));
	PlanTakingInHand(FindItem(TEXT("Desc_ClayFigure")));
	const auto findFigure = [this] { return FindNearest<AQPDecorationActor>(); };
	Steps.Add({TEXT("puts up a clay figure"), [this, findFigure]
		{
			LookAtGround();
			Tap(EKeys::LeftMouseButton);
			return findFigure() != nullptr;
		}});

	PlanMaking(TEXT("Equipment/Recipe_BuildMusicBox"), FindTool(TEXT("Desc_MusicBox")));
	PlanTakingInHand(FindTool(TEXT("Desc_MusicBox")));
	const auto getBox = [this]() -> AQPBoomBoxPlayer*
	{
		const AQPEquipmentBoomBox* const equipment = GetTool<AQPEquipmentBoomBox>();
		return equipment ? equipment->GetBoomBoxPlayer() : nullptr;
	};
	Steps.Add({TEXT("puts a tape into the music box"), [this, getBox]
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
		}});
	Steps.Add({TEXT("plays a song"), [this, getBox]
		{
			if (CloseWindow() && getBox() && !getBox()->IsPlaybackEnabled())
			{
				Tap(EKeys::LeftMouseButton);
			}
			return getBox() && getBox()->IsPlaybackEnabled();
		}});
	const auto findBox = [this]
	{ return FindNearest<AQPBoomBoxPlayer>([](const AQPBoomBoxPlayer* box) { return box->GetMode() == EBoomBoxMode::Static; }); };
	Steps.Add({TEXT("puts the box down, and it plays on"), [this, findBox]
		{
			// Looks at free ground, because the box cannot stand where an earlier step has put a clay figure.
			const FVector here = GetBody()->GetActorLocation();
			const FVector away =
				Way.Goal.IsValid() ? (here - Way.Goal->GetActorLocation()).GetSafeNormal2D() : FVector::ForwardVector;
			LookAt(here + away * 150 - FVector(0, 0, 98));
			Tap(EKeys::RightMouseButton);
			return findBox() && findBox()->IsPlaybackEnabled();
		}});
	Steps.Add({TEXT("takes it along, and it still plays"), [this, findBox, getBox]
		{
			Use(findBox());
			return getBox() && getBox()->IsPlaybackEnabled();
		}});
}
