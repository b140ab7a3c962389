// Round of a simulated player (SampleRound.h) for weapons: crafts them, loads them, and uses each of them.

#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreature.h"
#include "Equipment/QPDestructibleActor.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPStickyExplosive.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	/** Locations of the shooting range, and of the place where the player finds hounds. */
	const FVector Range(0, -9000, 0);
	const FVector Stand(0, -11000, 0);

	class FArmsRound : public FSampleRound
	{
	public:
		explicit FArmsRound(AQPPlayerController* player);

	protected:
		/** Constructor for derived classes, which add their own steps. */
		FArmsRound(AQPPlayerController* player, const FVector& stand) : FSampleRound(player) { Place = stand; }
		void PlanLoading();
		AQPWeapon* GetWeapon() const { return Cast<AQPWeapon>(GetBody()->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)); }
		/** Returns the nearest living hound. Null if there is none. */
		AQPCreature* FindHound() const
		{
			return FindNearest<AQPCreature>([](const AQPCreature* creature) { return creature->IsAliveAndWell(); });
		}
		void LookAtHound(const AQPCreature* hound) { LookAt(hound->GetActorLocation() - FVector(0, 0, 28)); }
		static TSubclassOf<UQPItemDescriptor> FindArms(const TCHAR* name)
		{
			return LoadSample<UQPItemDescriptor>(TEXT("Equipment"), name);
		}
	};

	/** The simulated player shoots at the shooting range. Needs a rifle, or the materials for one. */
	class FShootingRound : public FArmsRound
	{
	public:
		explicit FShootingRound(AQPPlayerController* player);
	};

	const TSampleRoundCommand<FShootingRound> PlayShooting(
		TEXT("PlayShootingRound"), TEXT("Lets your character go to the shooting range with a rifle and shoot."));
	const TSampleRoundCommand<FArmsRound> PlayArms(
		TEXT("PlayArmsRound"), TEXT("Lets your character make, load and try a rifle, bombs and a stun rod."));
}

FArmsRound::FArmsRound(AQPPlayerController* player) : FSampleRound(player)
{
	Steps.Add({TEXT("finds the supplies"), [this] { return OpenSupplies(Range, 1500); },
		[this] { return FString::Printf(TEXT("finds supplies at the shooting range: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();
	PlanMaking(TEXT("Equipment/Recipe_BuildRifle"), FindArms(TEXT("Desc_Rifle")));
	PlanMaking(TEXT("Equipment/Recipe_PressRounds"), FindArms(TEXT("Ammo_Round")));
	PlanMaking(TEXT("Equipment/Recipe_FileDarts"), FindArms(TEXT("Ammo_Dart")));
	PlanMaking(TEXT("Equipment/Recipe_BuildBombThrower"), FindArms(TEXT("Desc_BombThrower")));
	PlanMaking(TEXT("Equipment/Recipe_FillStickyBomb"), FindArms(TEXT("Ammo_StickyBomb")));
	PlanMaking(TEXT("Equipment/Recipe_BendStunRod"), FindArms(TEXT("Desc_StunRod")));

	PlanTakingInHand(FindArms(TEXT("Desc_Rifle")));
	PlanLoading();
	Steps.Add({TEXT("takes other ammunition"),
		[this]
		{
			constexpr float Holds = 1.f;
			Hold(EKeys::R, TaskTime < Holds);
			return GetWeapon()->GetCurrentAmmunitionClass() == FindArms(TEXT("Ammo_Dart")) && GetWeapon()->HasAmmunition() &&
				   !GetWeapon()->GetIsReloading();
		},
		[this] { return FString::Printf(TEXT("loads %d darts in their place"), GetWeapon()->GetCurrentAmmo()); }});
	Steps.Add({TEXT("sees a hound"), [this] { return WalkTo(Stand) && FindHound(); }});
	Steps.Add({TEXT("shoots it"),
		[this]
		{
			const AQPCreature* const hound = FindHound();
			const bool isHurt =
				hound && hound->GetHealthComponent()->GetCurrentHealth() < hound->GetHealthComponent()->GetMaxHealth();
			if (hound)
			{
				LookAtHound(hound);
			}
			// May need several shots, because the hound moves.
			const bool isLoaded = GetWeapon()->HasAmmunition() && !GetWeapon()->GetIsReloading();
			Hold(EKeys::LeftMouseButton, !isHurt && isLoaded && TaskTime > 0.5f);
			if (!isLoaded && !GetWeapon()->GetIsReloading())
			{
				Tap(EKeys::R);
			}
			return isHurt;
		},
		[this] { return FString::Printf(TEXT("hits it, with %d cartridges left"), GetWeapon()->GetCurrentAmmo()); }});

	PlanTakingInHand(FindArms(TEXT("Desc_BombThrower")));
	PlanLoading();
	const auto findFence = [this] { return FindNearest<AQPDestructibleActor>(); };
	const auto findBomb = [this]
	{ return FindNearest<AQPStickyExplosive>([](const AQPStickyExplosive* bomb) { return bomb->HasStopped(); }); };
	Steps.Add({TEXT("throws a bomb, which sticks"), [this, findFence, findBomb]
		{
			constexpr float Draws = 1.f;
			constexpr float Throws = 1.2f;
			const FVector fence = findFence()->GetActorLocation();
			if (Remembered == 0 && !WalkTo(fence - FVector(400, 0, 0)))
			{
				TaskTime = 0.f;
				return false;
			}
			Remembered = 1;
			LookAt(fence + FVector(0, 0, 80));
			Hold(EKeys::LeftMouseButton, TaskTime > Draws && TaskTime < Throws);
			return findBomb() != nullptr;
		}});
	Steps.Add({TEXT("sets it off, and the old fence is no more"), [this, findFence, findBomb]
		{
			Tap(EKeys::RightMouseButton);
			return !findBomb() && findFence()->GetDestructibleActorState() != EDestructibleActorState::DSS_Intact;
		}});

	PlanTakingInHand(FindArms(TEXT("Desc_StunRod")));
	Steps.Add({TEXT("strikes a hound with the rod"), [this]
		{
			const AQPCreature* const hound = FindHound();
			if (!hound)
			{
				return true;
			}
			Remembered = Remembered > 1 ? Remembered : int32(hound->GetHealthComponent()->GetCurrentHealth());
			// Steps back now and then, because the stun rod does not hit a hound that is too close.
			const bool isTooNear = FMath::Fmod(TaskTime, 6.f) > 5.7f;
			Hold(EKeys::S, isTooNear);
			if (!isTooNear && WalkTo(hound->GetActorLocation()))
			{
				LookAtHound(hound);
				Tap(EKeys::LeftMouseButton);
			}
			return hound->GetHealthComponent()->GetCurrentHealth() < float(Remembered);
		}});
}

void FArmsRound::PlanLoading()
{
	Steps.Add({TEXT("loads it"),
		[this]
		{
			const bool isLoaded = GetWeapon()->HasAmmunition() && !GetWeapon()->GetIsReloading();
			if (!isLoaded && !GetWeapon()->GetIsReloading())
			{
				Tap(EKeys::R);
			}
			return isLoaded;
		},
		[this] { return FString::Printf(TEXT("loads it with %d"), GetWeapon()->GetCurrentAmmo()); }});
}

FShootingRound::FShootingRound(AQPPlayerController* player) : FArmsRound(player, Range)
{
	Steps.Add({TEXT("looks for a rifle"), [this]
		{
			const bool canMake = Count(GetPockets(), Plate()) > 8 &&
								 Count(GetPockets(), FindItem(TEXT("Desc_IronScrew"))) >= 10 &&
								 Count(GetPockets(), FindItem(TEXT("Desc_DryWood"))) > 0;
			if (!canMake && (Count(GetPockets(), FindArms(TEXT("Desc_Rifle"))) == 0 ||
								Count(GetPockets(), FindArms(TEXT("Ammo_Round"))) == 0))
			{
				GiveUp(TEXT("has no rifle, and nothing to make one of"));
			}
			return WalkTo(Range + FVector(0, 300, 0));
		}});
	PlanMaking(TEXT("Equipment/Recipe_BuildRifle"), FindArms(TEXT("Desc_Rifle")));
	PlanMaking(TEXT("Equipment/Recipe_PressRounds"), FindArms(TEXT("Ammo_Round")));
	PlanTakingInHand(FindArms(TEXT("Desc_Rifle")));
	PlanLoading();
	Steps.Add({TEXT("shoots"),
		[this]
		{
			constexpr int32 NumShots = 3;
			constexpr float Moment = 0.5f;
			const int32 numLeft = GetWeapon()->GetCurrentAmmo();
			if (IsFirstTry())
			{
				Remembered = FMath::Max(numLeft - NumShots, 0);
			}
			LookAt(Range + FVector(0, -3000, 0));
			Hold(EKeys::LeftMouseButton, TaskTime > Moment && numLeft > Remembered);
			return numLeft <= Remembered;
		},
		[this] { return FString::Printf(TEXT("shoots, with %d cartridges left"), GetWeapon()->GetCurrentAmmo()); }});
	// Puts the weapons back into the inventory, where the next PlayArmsRound looks for them. Otherwise, it would make new ones.
	Steps.Add({TEXT("puts the weapons away"), [this]
		{
			const UQPInventoryComponent* const hands = GetBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
			const int32 slot = hands->GetFirstIndexWithItem();
			return slot == INDEX_NONE ? CloseWindow() : TakeOff(hands->GetStackFromIndex(slot).Item.GetItemClass()) && false;
		}});
}
