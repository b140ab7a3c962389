#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Creatures/QPCreature.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPEquipmentStunSpear.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "EquippedPlayers.h"
#include "Interface/QPHUD.h"
#include "Items/QPItemPickup_Spawnable.h"

namespace
{
	const TCHAR* const Round = TEXT("Equipment/Ammo_Round");
	constexpr float Enough = 1000;

	/** Ann aims at a creature with a lot of health. */
	class Weapons : public FEquippedPlayersTest
	{
	protected:
		void SetUp() override
		{
			FEquippedPlayersTest::SetUp();
			Hound = AddHound(400);
			Play(0.5f);
			Aim();
		}
		AQPCreature* AddHound(double ahead, double aside = 0)
		{
			const FVector place = OnServer->GetActorLocation() + FVector(ahead, aside, 0);
			AQPCreature* const hound = Bench.Server->SpawnActor<AQPCreature>(
				LoadClass<AQPCreature>(nullptr, TEXT("/Game/World/Creature_Hound.Creature_Hound_C")), place,
				FRotator::ZeroRotator);
			hound->GetHealthComponent()->SetMaxHealth(Enough);
			hound->GetHealthComponent()->ResetHealth();
			return hound;
		}
		void Aim()
		{
			const FVector middle = Hound->GetActorLocation() - FVector(0, 0, 28);
			Own->GetController()->SetControlRotation((middle - Own->GetPawnViewLocation()).Rotation());
			Play(0.3f);
		}
		/** Equips a weapon with a full magazine. */
		AQPWeapon* Load(const TCHAR* item, const TCHAR* ammunition, int32 count)
		{
			Give(ammunition, count);
			AQPWeapon* const weapon = Wear<AQPWeapon>(item);
			Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
			AQPWeapon* const own = Bench.FindCopy(*Ann, weapon);
			own->Reload();
			EXPECT_TRUE(
				PlayUntil([&] { return weapon->GetCurrentAmmo() > 0 && !weapon->GetIsReloading() && !own->GetIsReloading(); }));
			Play(0.5f);
			return weapon;
		}
		void Tap()
		{
			Press(EDefaultEquipmentAction::PrimaryFire);
			Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		}
		float GetWounds(const AQPCreature* creature) const { return Enough - creature->GetHealthComponent()->GetCurrentHealth(); }

		AQPCreature* Hound = nullptr;
	};
}

TEST_F(Weapons, UseExactlyOneRoundPerHit)
{
	AQPWeapon* const rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 20);
	EXPECT_EQ(rifle->GetCurrentAmmo(), 5);
	EXPECT_EQ(Count(OnServer, Round), 15);
	EXPECT_EQ(Own->GetActiveCrosshairState(), ECrosshairState::ECS_Weapon);
	Bench.FindCopy(*Ann, rifle)->Reload();
	Play(0.2f);
	EXPECT_FALSE(rifle->GetIsReloading()) << "it is full";
	SetBadLine();

	const auto expectFairness = [&](int32 least)
	{
		const int32 shots = 5 - rifle->GetCurrentAmmo();
		EXPECT_GE(shots, least);
		EXPECT_FLOAT_EQ(GetWounds(Hound), shots * 20.f);
		EXPECT_EQ(Count(OnServer, Round), 15);
	};
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetIsFiring(); }));
	Play(0.7f);
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	Play(0.7f);
	expectFairness(2);
	EXPECT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, rifle)->GetCurrentAmmo() == rifle->GetCurrentAmmo(); }));

	// Ann puts the rifle away and takes it out again.
	Press(EDefaultEquipmentAction::PrimaryFire);
	Own->ToggleEquipment();
	Play(1.2f);
	expectFairness(2);
	Own->ToggleEquipment();
	ASSERT_TRUE(PlayUntil([&] { return Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) && rifle->IsEquipped(); }));
	Play(0.5f);

	// Ann leaves before she can release the key.
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(0.3f);
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer->IsPossessed(); }, 200));
	expectFairness(3);
	const int32 left = rifle->GetCurrentAmmo();
	Bench.Step(64);
	EXPECT_EQ(rifle->GetCurrentAmmo(), left);

	// A player who joins now sees the same state.
	const FNetMachine& cat = Join(TEXT("Cat"));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(cat, rifle) && Bench.FindCopy(cat, rifle)->GetAmmoTypeDescriptor(); }));
	const AQPWeapon* const seen = Bench.FindCopy(cat, rifle);
	EXPECT_EQ(seen->GetCurrentAmmo(), rifle->GetCurrentAmmo());
	EXPECT_EQ(seen->GetWeaponState(), rifle->GetWeaponState());
}

TEST_F(Weapons, LateJoinersSeeOthersFiring)
{
	AQPWeapon* const rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 100);
	Press(EDefaultEquipmentAction::PrimaryFire);
	const FNetMachine& cat = Join(TEXT("Cat"));
	const auto isSeenFiring = [&]
	{
		if (!rifle->GetIsFiring() && !rifle->GetIsReloading())
		{
			// The magazine is empty, because Cat has needed long to join.
			Tap();
			Press(EDefaultEquipmentAction::PrimaryFire);
		}
		// Each shot increases the dispersion on every client that sees the weapon.
		const AQPWeapon* const seen = Bench.FindCopy(cat, rifle);
		return seen && seen->GetAmmoTypeDescriptor() && seen->GetNormalizedDispersionValue() > 0;
	};
	EXPECT_TRUE(PlayUntil(isSeenFiring));
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	EXPECT_TRUE(PlayUntil([&] { return Bench.FindCopy(cat, rifle)->GetNormalizedDispersionValue() == 0; }));
}

TEST_F(Weapons, ShowEveryShotToAllPlayers)
{
	FCallRecorder shots, releases;
	const FString gun = FContentClassBuilder(TEXT("/Game/Test/BP_Gun"), TEXT("/Game/Equipment/BP_Rifle.BP_Rifle_C"))
							.AddFunction(TEXT("PlayFireEffect"), shots.Record(), nullptr)
							.AddFunction(TEXT("PlayFireReleasedEffects"), releases.Record(), nullptr)
							.Declare();
	FContentClassBuilder(TEXT("/Game/Test/Desc_Gun"), TEXT("/Game/Equipment/Desc_Rifle.Desc_Rifle_C"))
		.Value(TEXT("mEquipmentClass"), *gun)
		.Declare();
	AQPWeapon* const rifle = Load(TEXT("Test/Desc_Gun"), Round, 10);
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.02f});
	constexpr int32 numMachines = 3;
	for (int32 count = 0; count < 5; ++count)
	{
		Press(EDefaultEquipmentAction::PrimaryFire);
		Play(0.15f);
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		Play(1);
	}
	EXPECT_EQ(rifle->GetCurrentAmmo(), 0);
	EXPECT_EQ(shots.Calls.Num(), 5 * numMachines);
	EXPECT_EQ(releases.Calls.Num(), 4 * numMachines) << "the last shot ends the fire by itself";

	Bench.FindCopy(*Ann, rifle)->Reload();
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 5; }));
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 0; }));
	Play(1);
	EXPECT_EQ(shots.Calls.Num(), 10 * numMachines);
}

TEST_F(Weapons, StopFiringWhenTheirOwnerDies)
{
	const AQPWeapon* const rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 20);
	SetBadLine();
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetIsFiring(); }));
	Play(0.6f);
	OnServer->GetHealthComponent()->Kill();
	const int32 left = rifle->GetCurrentAmmo();
	EXPECT_LT(left, 5);
	EXPECT_TRUE(HasBenHeard(TEXT("Sound_Hit")));
	Play(0.8f);
	EXPECT_EQ(rifle->GetCurrentAmmo(), left);
	EXPECT_FLOAT_EQ(GetWounds(Hound), (5 - left) * 20.f);
}

TEST_F(Weapons, FireNoFasterThanTheirAmmunitionAllows)
{
	AQPWeapon* rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 40);
	UQPInventoryComponentEquipment* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const auto countShots = [&](float seconds, TFunctionRef<void()> act)
	{
		const float before = GetWounds(Hound);
		for (float time = 0; time < seconds; time += Frame)
		{
			act();
			Play(Frame);
		}
		Play(0.5f);
		return FMath::RoundToInt((GetWounds(Hound) - before) / 20);
	};
	// The rifle fires twice per second, however often the key is pressed.
	int32 frame = 0;
	const int32 shots = countShots(1.8f,
		[&]
		{
			if (++frame % 4 == 0)
			{
				Tap();
			}
		});
	EXPECT_GE(shots, 3);
	EXPECT_LE(shots, 4);

	// Taking the rifle out of the inventory again does not make it faster.
	Bench.FindCopy(*Ann, rifle)->Reload();
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 5 && !rifle->GetIsReloading(); }));
	const int32 others = countShots(1.5f,
		[&]
		{
			if (++frame % 24 == 0)
			{
				const FInventoryStack stack = hands->GetStackFromIndex(0);
				hands->RemoveAllFromIndex(0);
				hands->AddStack(stack);
			}
			else if (frame % 4 == 0 && Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS))
			{
				Tap();
			}
		});
	EXPECT_LE(others, 1) << "before she begins";
	rifle = Cast<AQPWeapon>(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	ASSERT_TRUE(rifle);
	EXPECT_EQ(rifle->GetCurrentAmmo(), 5 - others) << "its item remembers";

	// Two weapons cannot be used at once either.
	hands->Resize(2);
	hands->AddStackToIndex(1, FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Pistol"))));
	AQPEquipment* const second = hands->GetStackEquipmentActorAtIdx(1);
	hands->SetActiveIndex(1);
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, second) && Bench.FindCopy(*Ann, second)->IsEquipped(); }));
	hands->SetActiveIndex(0);
	Own->Server_EquipEquipment(Bench.FindCopy(*Ann, second));
	Play(0.3f);
	EXPECT_FALSE(second->IsEquipped());
	EXPECT_TRUE(rifle->IsEquipped());
}

TEST_F(Weapons, FireAsOftenInLongFrames)
{
	AQPWeapon* const gun = Load(TEXT("Equipment/Desc_Blunderbuss"), TEXT("Equipment/Ammo_Beam"), 100);
	for (const float frame : {Frame, 0.15f, 0.5f})
	{
		Bench.FindCopy(*Ann, gun)->Reload();
		ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmo() == 40 && !gun->GetIsReloading(); }));
		Press(EDefaultEquipmentAction::PrimaryFire);
		ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmo() < 40; }));
		Bench.Step(FMath::RoundToInt(1.5f / frame), frame);
		// Ten cells per second
		EXPECT_NEAR(gun->GetCurrentAmmo(), 24, 1) << frame;
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		Play(0.5f);
	}
}

TEST_F(Weapons, HeavyWeaponsSlowDownTheirShooter)
{
	/** Speed of a sprinting player who fires. */
	const struct
	{
		const TCHAR* Item;
		double Speed;
	} kinds[] = {{TEXT("Equipment/Desc_Pistol"), 900}, {TEXT("Equipment/Desc_Rifle"), 600}};
	Own->GetController()->SetControlRotation(FRotator(0, 180, 0));
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	for (const auto& kind : kinds)
	{
		OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->Empty();
		Load(kind.Item, Round, 5);
		Press(EDefaultEquipmentAction::PrimaryFire);
		Play(1.5f, FVector::BackwardVector);
		EXPECT_NEAR(Own->GetVelocity().Size2D(), kind.Speed, 1) << FString(kind.Item);
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	}
}

TEST_F(Weapons, BeamDamageIncreasesOverTime)
{
	const AQPWeapon* const gun = Load(TEXT("Equipment/Desc_Blunderbuss"), TEXT("Equipment/Ammo_Beam"), 40);
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmo() == 39; }));
	const float first = GetWounds(Hound);
	ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmo() == 10; }));
	const float before = GetWounds(Hound);
	ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmo() == 9; }));
	EXPECT_FLOAT_EQ(GetWounds(Hound) - before, first * 1.5f);
}

TEST_F(Weapons, GiveBackLoadedAmmoWhenItsTypeChanges)
{
	AQPWeapon* const rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 5);
	Give(TEXT("Equipment/Ammo_Dart"), 7);
	// The inventory has no room for the rounds in the rifle.
	UQPInventoryComponent* const pockets = OnServer->GetInventory();
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	while (pockets->AddStack(FInventoryStack(1, stone), true) > 0)
	{
	}
	AQPWeapon* const own = Bench.FindCopy(*Ann, rifle);
	own->SetDesiredAmmoClass(LoadSample<UQPAmmoType>(TEXT("Equipment/Ammo_Dart")));
	own->Reload();
	const auto findDrop = [&]
	{
		const TActorIterator<AQPItemPickup_Spawnable> first(Bench.Server.GetWorld());
		return first ? *first : nullptr;
	};
	ASSERT_TRUE(PlayUntil([&] { return findDrop() != nullptr; }));
	const AQPItemPickup_Spawnable* const drop = findDrop();
	EXPECT_EQ(drop->GetPickupItemClass(), LoadSample<UQPItemDescriptor>(Round));
	EXPECT_EQ(drop->GetNumItems(), 5);

	ASSERT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 5 && own->GetCurrentAmmo() == 5; }));
	EXPECT_EQ(own->GetCurrentAmmunitionClass(), rifle->GetCurrentAmmunitionClass());
	EXPECT_EQ(Count(OnServer, TEXT("Equipment/Ammo_Dart")), 2);
	Aim();
	Tap();
	Play(0.7f);
	Bench.Settle(0);
	EXPECT_FLOAT_EQ(GetWounds(Hound), 30);
	EXPECT_TRUE(PlayUntil([&] { return own->GetCurrentAmmo() == 4; }));

	// A dart that hits nothing disappears after a while.
	Own->GetController()->SetControlRotation(FRotator(80, 0, 0));
	Play(0.3f);
	Tap();
	const auto isInTheAir = [&] { return bool(TActorIterator<AQPProjectile>(Ann->GetWorld())); };
	ASSERT_TRUE(PlayUntil(isInTheAir));
	Bench.Step(4 * 12, 0.25f);
	EXPECT_FALSE(isInTheAir());
}

TEST_F(Weapons, ReloadWithAnyAmmoTypeThePlayerHas)
{
	const AQPWeapon* const rifle = Wear<AQPWeapon>(TEXT("Equipment/Desc_Rifle"));
	Give(TEXT("Equipment/Ammo_Dart"), 3);
	SetBadLine();
	Ann->GetScreen().Tap(EKeys::R);
	EXPECT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 3; }));
}

TEST_F(Weapons, AreReadyAfterAConnectionLossDuringReload)
{
	AQPWeapon* const rifle = Load(TEXT("Equipment/Desc_Rifle"), Round, 20);
	Tap();
	ASSERT_TRUE(PlayUntil([&] { return rifle->GetCurrentAmmo() == 4 && !rifle->GetIsFiring(); }));
	Bench.Settle();
	const FLineConditions line{.Delay = 0.05f};
	Bench.Network.SetConditions(line);
	Bench.FindCopy(*Ann, rifle)->Reload();
	Play(0.04f);
	// The client only learns of the reload after it has ended.
	Bench.Network.SetConditions({.Loss = 1});
	Play(2.2f);
	ASSERT_EQ(rifle->GetCurrentAmmo(), 5);
	Bench.Network.SetConditions(line);
	Play(1);
	EXPECT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, rifle)->GetWeaponState() == EWeaponState::EWS_Standby; }));
}

TEST_F(Weapons, DealTheDamageOfTheirAmmoType)
{
	/** Minimum and maximum damage of one shot. */
	const struct
	{
		const TCHAR* Ammunition;
		float Least;
		float Most;
	} kinds[] = {
		{TEXT("Equipment/Ammo_Shot"), 6 * 5, 6 * 9},
		{TEXT("Equipment/Ammo_Beam"), 3, 3 * 1.5f},
		{TEXT("Equipment/Ammo_Seeker"), 15, 15},
	};
	// From farther away, most balls of a shot can miss.
	Hound->SetActorLocation(Hound->GetActorLocation() - FVector(100, 0, 0));
	AQPWeapon* const gun = Wear<AQPWeapon>(TEXT("Equipment/Desc_Blunderbuss"));
	AQPWeapon* const own = Bench.FindCopy(*Ann, gun);
	for (const auto& kind : kinds)
	{
		const TSubclassOf<UQPAmmoType> ammunition = LoadSample<UQPAmmoType>(kind.Ammunition);
		Give(kind.Ammunition, 50);
		own->SetDesiredAmmoClass(ammunition);
		// Players can only reload after they have seen the end of the last reload.
		ASSERT_TRUE(PlayUntil([&] { return !own->GetIsReloading(); }));
		own->Reload();
		ASSERT_TRUE(PlayUntil([&] { return gun->GetCurrentAmmunitionClass() == ammunition && gun->HasAmmunition(); }));
		// Ben only hears a shot if he has seen the end of the reload.
		ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ben, gun)->GetCurrentAmmo() == gun->GetCurrentAmmo(); }));
		Aim();
		const float before = GetWounds(Hound);
		Tap();
		Play(0.3f);
		Bench.Settle(0);
		EXPECT_GE(GetWounds(Hound) - before, kind.Least) << FString(kind.Ammunition);
		EXPECT_LE(GetWounds(Hound) - before, kind.Most) << FString(kind.Ammunition);
		for (const TCHAR* const sound : {TEXT("Sound_Reload"), TEXT("Sound_Shot")})
		{
			EXPECT_TRUE(HasBenHeard(sound)) << FString(sound) << " of " << FString(kind.Ammunition);
		}
		FAkAudioDevice::Get()->ClearRecords();
	}
	// A homing projectile does not have to be aimed exactly, but it does not turn around.
	for (const auto& [yaw, wounds] : {TPair<double, float>{7, 15}, {30, 0}})
	{
		Aim();
		const FRotator view = Own->GetControlRotation();
		Own->GetController()->SetControlRotation(view + FRotator(0, yaw, 0));
		Play(1.2f);
		const float before = GetWounds(Hound);
		Tap();
		Play(0.3f);
		Bench.Settle(0);
		EXPECT_FLOAT_EQ(GetWounds(Hound) - before, wounds) << yaw;
	}
	Play(2.5f);
	EXPECT_EQ(gun->GetCurrentAmmo(), 0) << "this weapon does not reload by itself";
}

TEST_F(Weapons, AllPlayersSeeProjectilesThatHitAtOnce)
{
	int32 numSeen = 0;
	UClass* const dart =
		FContentClassBuilder(
			TEXT("/Test/BP_QuickDart"), LoadClass<AQPProjectile>(nullptr, TEXT("/Game/Equipment/BP_Dart.BP_Dart_C")))
			.Override(TEXT("OnExplode"), [&numSeen](AQPProjectile* self) { numSeen += self->GetNetMode() == NM_Client; })
			.Load();
	for (int32 shot = 1; shot <= 4; ++shot)
	{
		const FVector above = Hound->GetActorLocation() + FVector(0, 0, 250);
		const TWeakObjectPtr<AActor> fired = Bench.Server->SpawnActor<AQPProjectile>(dart, above, FRotator(-90, 0, 0));
		Bench.Step(3);
		EXPECT_FALSE(fired.IsValid());
		EXPECT_TRUE(Bench.StepUntil([&] { return numSeen == 2 * shot; }, 1)) << shot << ": " << numSeen;
	}
}

TEST_F(Weapons, GuideProjectilesAsStronglyAsTheirAmmoTypeAllows)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Missiles.json"), R"({
		"Missile": {
			"parent": "/Game/Equipment/BP_Dart.BP_Dart_C",
			"components": {
				"ProjectileMovement": { "InitialSpeed": 2000, "MaxSpeed": 2000, "HomingAccelerationMagnitude": 20000 }
			}
		},
		"Ammo_Missile": {
			"parent": "/Game/Equipment/Ammo_Dart.Ammo_Dart_C",
			"mProjectileClass": "Missile",
			"mHomingProjectile": true
		},
		"Ammo_BlindMissile": {
			"parent": "Ammo_Missile",
			"mMaxHomingAccelerationMagnitudeOverride": 0,
			"mGravityScaleOverLifespan": { "EditorCurveData": { "Keys": [[0, 0]] } }
		}
	})");
	const FVector start = OnServer->GetPawnViewLocation();
	Hound->SetActorLocation(start + FVector(1500, 0, 0));
	const FRotator aim(0, 8, 0);
	for (const auto& [path, wounds] : {TPair<const TCHAR*, float>{TEXT("/Test/Ammo_Missile.Ammo_Missile_C"), 30},
			 {TEXT("/Test/Ammo_BlindMissile.Ammo_BlindMissile_C"), 0}})
	{
		UQPAmmoType* const ammunition = NewObject<UQPAmmoType>(OnServer, LoadClass<UQPAmmoType>(nullptr, path));
		ammunition->InitializeAmmoType(nullptr, true);
		ammunition->SetAmmoInstigator(OnServer);
		ammunition->SetFiringDirection(aim.Vector());
		ammunition->SetFiringTransform(FTransform(aim, start));
		const float before = GetWounds(Hound);
		ammunition->FireAmmunition();
		Play(1.5f);
		EXPECT_FLOAT_EQ(GetWounds(Hound) - before, wounds) << FString(path);
	}
	const TActorIterator<AQPProjectile> blind(Bench.Server.GetWorld());
	ASSERT_TRUE(blind);
	EXPECT_NEAR(blind->GetActorLocation().Z, start.Z, 1) << "it flies without gravity";
}

TEST_F(Weapons, MeleeHitsAreLimitedInReachAndRate)
{
	AQPEquipmentStunSpear* const rod = Wear<AQPEquipmentStunSpear>(TEXT("Equipment/Desc_StunRod"));
	AQPCreature* const farOne = Hound;
	Hound = AddHound(140);
	SetBadLine();
	Play(0.5f);
	Aim();
	Tap();
	Play(0.5f);
	Tap();
	Tap();
	Play(1);
	Bench.Settle(0);
	EXPECT_FLOAT_EQ(GetWounds(Hound), 20) << "two blows, and rest";
	EXPECT_TRUE(HasBenHeard(TEXT("Sound_Hit")));
	EXPECT_EQ(GetWounds(farOne), 0);

	// An altered client may claim any hits.
	struct
	{
		TArray<FHitResult> Hits;
	} claim;
	AQPEquipmentStunSpear* const own = Bench.FindCopy(*Ann, rod);
	const FVector hand = Own->GetPawnViewLocation();
	claim.Hits.Add(FHitResult(Bench.FindCopy(*Ann, farOne), nullptr, hand, FVector::ForwardVector));
	claim.Hits.Add(FHitResult(Bench.FindCopy(*Ann, Hound), nullptr, hand, FVector::ForwardVector));
	claim.Hits.Add(claim.Hits.Last());
	AQPCreature* const hidden = AddHound(0, 200);
	AddBox(Bench.Server->SpawnActor<AActor>(), OnServer->GetActorLocation() + FVector(0, 110, 0), FVector(100, 5, 200));
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, hidden); }));
	claim.Hits.Add(FHitResult(Bench.FindCopy(*Ann, hidden), nullptr, hand, FVector::ForwardVector));
	Tap();
	for (int32 times = 0; times < 5; ++times)
	{
		own->ProcessEvent(own->FindFunctionChecked(TEXT("Server_ProcessAttack")), &claim);
	}
	Play(1);
	Bench.Settle(0);
	EXPECT_EQ(GetWounds(farOne), 0);
	EXPECT_EQ(GetWounds(hidden), 0) << "a wall is in the way";
	EXPECT_FLOAT_EQ(GetWounds(Hound), 30) << "one blow a swing";

	// The server accepts a swing that comes slightly early, but not every time.
	bool isSecond = false;
	for (float time = 0; time < 7; time += 0.5f)
	{
		own->ProcessEvent(own->FindFunctionChecked(TEXT("Server_ProcessPlayerSwing")), &isSecond);
		for (int32 blow = 0; blow < 2; ++blow)
		{
			own->ProcessEvent(own->FindFunctionChecked(TEXT("Server_ProcessAttack")), &claim);
		}
		Play(0.5f);
	}
	EXPECT_GE(GetWounds(Hound), 30 + 7 * 10);
	EXPECT_LE(GetWounds(Hound), 30 + 11 * 10) << "one swing in 0.7 seconds";
}
