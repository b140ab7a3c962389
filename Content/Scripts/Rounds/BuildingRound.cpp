// Round of a simulated player (SampleRound.h) for the build gun: builds a floor, copies it, paints it and dismantles it, all with the
// gun's keys.

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Holograms/QPHologram.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	constexpr float UntilItIsSeen = 0.5f;

	const FKey FireKey = EKeys::LeftMouseButton;
	const FKey CopyKey = EKeys::G;
	const FKey TakeDownKey = EKeys::F;

	TSubclassOf<UQPRecipe> GetFloorRecipe()
	{
		return LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	}
	TSubclassOf<UQPCustomizationRecipe> GetPaint()
	{
		return LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red"));
	}
	/** Returns true if the preview stands on the ground, and not on a floor that another player has built. */
	bool IsOnGround(const AQPHologram& preview)
	{
		constexpr double Tolerance = 10.;
		return preview.GetActorLocation().Z < Tolerance;
	}

	class FBuildingRound : public FSampleRound
	{
	public:
		explicit FBuildingRound(AQPPlayerController* player);

	private:
		/** Returns the center of the floor's upper side. `floor` is the center of the floor. */
		static FVector FindTop(const FVector& floor) { return floor + FVector(0, 0, 50); }
		/** Returns the floor that the player has built. Null if it is not there yet, or no longer. */
		const FRuntimeBuildableInstanceData* FindFloor() const;
		void LookAtFloor();
	};

	const TSampleRoundCommand<FBuildingRound> PlayBuilding(
		TEXT("PlayBuildingRound"), TEXT("Lets your character build, copy, paint and dismantle foundations."));
}

const FRuntimeBuildableInstanceData* FBuildingRound::FindFloor() const
{
	constexpr double Tolerance = 10.;
	for (const FRuntimeBuildableInstanceData& floor :
		AQPLightweightBuildableSubsystem::Get(Player->GetWorld())
			->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(GetFloorRecipe())))
	{
		if (floor.IsValid() && floor.Transform.GetLocation().Equals(Place, Tolerance))
		{
			return &floor;
		}
	}
	return nullptr;
}

void FBuildingRound::LookAtFloor()
{
	// Aims again in every frame, because other players may push this player.
	LookAt(FindTop(Place));
}

FBuildingRound::FBuildingRound(AQPPlayerController* player) : FSampleRound(player)
{
	Steps.Add({TEXT("finds a place for a floor"), [this]
		{
			if (IsFirstTry())
			{
				Remembered = Count(GetPockets(), Plate());
				if (Remembered == 0)
				{
					GiveUp(TEXT("has nothing to build with"));
				}
			}
			const AQPHologram* const preview = GetPreview();
			if (!preview)
			{
				TakeIntoGun(UQPRecipe::GetRecipeName(GetFloorRecipe()).ToString());
				return false;
			}
			// Checks with SeesEnd that nothing stands in front of the floor. Otherwise, the wrong building would be dismantled later.
			if (preview->IsHidden() || !preview->CanConstruct() || !IsOnGround(*preview) ||
				!SeesEnd(FindTop(preview->GetActorLocation())))
			{
				constexpr float DegreesASecond = 30.f;
				LookTime = 0.f;
				Player->SetControlRotation(FRotator(-12, TaskTime * DegreesASecond, 0));
				return false;
			}
			LookTime += DeltaSeconds;
			Place = preview->GetActorLocation();
			return LookTime > UntilItIsSeen;
		}});
	Steps.Add({TEXT("builds it"),
		[this]
		{
			const AQPHologram* const preview = GetPreview();
			const bool isFree = preview && IsOnGround(*preview);
			Hold(FireKey, isFree && !HeldKeys.Contains(FireKey) && IsTimeToTry());
			if (isFree && HeldKeys.Contains(FireKey))
			{
				// Updates the location, because another player may have pushed this player, which also moves the preview.
				Place = preview->GetActorLocation();
			}
			return FindFloor() && Count(GetPockets(), Plate()) < Remembered;
		},
		[this] { return FString::Printf(TEXT("builds it, and has %s left"), *List(GetPockets())); }});
	Steps.Add({TEXT("puts the gun away"), [this]
		{
			LookAtFloor();
			LookTime += DeltaSeconds;
			return PutGunAway() && LookTime > UntilItIsSeen;
		}});
	Steps.Add({TEXT("copies the floor"), [this]
		{
			LookAtFloor();
			Tap(CopyKey);
			const AQPHologram* const preview = GetPreview();
			return preview && preview->GetRecipe() == GetFloorRecipe();
		}});
	Steps.Add({TEXT("paints it red"), [this]
		{
			LookAtFloor();
			LookTime = TakePaint(GetPaint()) ? LookTime + DeltaSeconds : 0.f;
			if (LookTime > UntilItIsSeen)
			{
				Tap(FireKey);
			}
			const FRuntimeBuildableInstanceData* const floor = FindFloor();
			return floor &&
				   floor->CustomizationData.SwatchDesc == UQPCustomizationRecipe::GetCustomizationDescriptor(GetPaint()).Get();
		}});
	Steps.Add({TEXT("takes the floor down"),
		[this]
		{
			LookAtFloor();
			const AQPBuildGun* const gun = GetBody()->GetBuildGun();
			const bool isReady = gun && gun->IsInState(EBuildGunState::BGS_DISMANTLE);
			if (!isReady)
			{
				Tap(TakeDownKey);
			}
			// Presses the key again every 4 seconds, because the first press may dismantle a truck in front of the floor.
			constexpr float UntilAnotherPress = 4.f;
			LookTime = isReady && LookTime < UntilAnotherPress ? LookTime + DeltaSeconds : 0.f;
			Hold(FireKey, LookTime > UntilItIsSeen);
			// The refund may exceed what the player has paid, because the central storage may have paid a part.
			return !FindFloor() && Count(GetPockets(), Plate()) >= Remembered;
		},
		[this] { return FString::Printf(TEXT("takes it down, and has %s again"), *List(GetPockets())); }});
}
