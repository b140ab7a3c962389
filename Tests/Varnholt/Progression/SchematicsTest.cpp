#include "Character/QPCharacterPlayer.h"
#include "Components/SphereComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "Framework/QPGameInstance.h"
#include "Inventory/QPInventoryComponent.h"
#include "Modules/ModuleManager.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPUnlockPickup.h"
#include "Progression/QPUnlocks.h"
#include "SampleContent.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

using FSchematics = TArray<TSubclassOf<UQPSchematic>>;

namespace
{
	const FScriptBodyRegistration CanBeHadAgain(
		TEXT("Test.CanBeHadAgain"), MakeScriptBody([](const UQPUnlock*) { return true; }));

	constexpr const char* Content = R"({
		"Unlock_Slots": { "parent": "QPUnlockInventorySlot", "mNumInventorySlotsToUnlock": 2 },
		"Unlock_Given": { "parent": "QPUnlockSchematic" },
		"Unlock_Again": { "parent": "QPUnlockSAMIntensity", "events": { "IsRepeatPurchasesAllowed": "Test.CanBeHadAgain" } },
		"Needs": { "parent": "QPSchematicPurchasedDependency" },

		"Plain": { "parent": "QPSchematic", "mUnlocks": [{ "class": "Unlock_Slots" }] },
		"Gift": { "parent": "QPSchematic", "mUnlocks": [{ "class": "Unlock_Slots" }] },
		"Parcel": { "parent": "QPSchematic", "mUnlocks": [{ "class": "Unlock_Given", "mSchematics": ["Gift", "Plain"] }] },
		"Again": { "parent": "QPSchematic", "mUnlocks": [{ "class": "Unlock_Again", "mSAMIntensity": 1 }] },
		"Own": { "parent": "QPSchematic", "mIsPlayerSpecific": true },
		"Winter": { "parent": "QPSchematic", "mRelevantEvents": ["EV_Christmas"] },
		"Late": { "parent": "QPSchematic", "mSchematicDependencies": [{ "class": "Needs", "mSchematics": ["Again", "Winter"],
			"mRequireAllSchematicsToBePurchased": true }] },
		"Blocked": { "parent": "Late", "mDependenciesBlocksSchematicAccess": true },
		"Pickup_Plain": { "parent": "QPUnlockPickup", "mSchematic": "Plain" },
		"Pickup_Blocked": { "parent": "QPUnlockPickup", "mSchematic": "Blocked" },
		"Pickup_Large": { "parent": "QPUnlockPickup_Customization", "mSchematic": "/Game/Progression/Schematic_MinersHelmet" }
	})";

	class Schematics : public testing::Test
	{
	protected:
		Schematics() { Folder.Write(TEXT("Schematics.json"), Content); }

		static TSubclassOf<UQPSchematic> Load(const TCHAR* name)
		{
			const TSubclassOf<UQPSchematic> type =
				LoadClass<UQPSchematic>(nullptr, *FString::Printf(TEXT("/ProgressionTests/%s.%s_C"), name, name));
			EXPECT_TRUE(type) << FString(name);
			return type;
		}

		const FContentFolder Folder{TEXT("/ProgressionTests/")};
	};

	/** Options of the sample game on the server. */
	FTestWorld::FOptions GetGame()
	{
		FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
		return {.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()};
	}
}

TEST_F(Schematics, AreGivenOnlyOnceUnlessRepeatable)
{
	FTestWorld world(GetGame());
	const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
	AQPCharacterPlayer* const body = ann->GetPawn<AQPCharacterPlayer>();
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(world);
	const int32 slots = unlocks->GetNumTotalInventorySlots();

	const struct
	{
		const TCHAR* Name;
		bool HasBuyer;
		int32 Times;
	} cases[] = {
		{TEXT("Parcel"), false, 1},
		{TEXT("Gift"), false, 0},
		{TEXT("Again"), false, 2},
		{TEXT("Own"), false, 0},
		{TEXT("Own"), true, 1},
		{TEXT("Winter"), true, 0},
		{TEXT("Late"), true, 1},
		{TEXT("Blocked"), true, 0},
	};
	for (const auto& test : cases)
	{
		const TSubclassOf<UQPSchematic> schematic = Load(test.Name);
		for (int32 time = 0; time < 2; ++time)
		{
			const auto count = [&]
			{
				FSchematics owned;
				manager->GetAllPurchasedSchematics(owned);
				return owned.Num() + ann->GetPlayerState<AQPPlayerState>()->IsPlayerSpecificSchematicPurchased(schematic);
			};
			const int32 before = count();
			const bool can = manager->CanGive(schematic, test.HasBuyer ? body : nullptr);
			EXPECT_EQ(can, time < test.Times) << FString(test.Name);
			manager->GiveAccessToSchematic(schematic, test.HasBuyer ? body : nullptr);
			const bool isNoted = can && !UQPSchematic::IsRepeatPurchasesAllowed(schematic);
			EXPECT_EQ(count() > before, isNoted) << FString(test.Name);
		}
	}
	EXPECT_TRUE(manager->IsSchematicPurchased(Load(TEXT("Plain")))) << "from the parcel";
	EXPECT_EQ(unlocks->GetNumTotalInventorySlots(), slots + 4) << "once from each in it";
	EXPECT_EQ(body->GetInventory()->GetSizeLinear(), slots + 4);
	EXPECT_EQ(unlocks->GetSAMIntensity(), 1);
}

TEST_F(Schematics, GameRuleUnlocksAllAlternateRecipesAtOnce)
{
	Folder.Write(TEXT("Better.json"), R"({ "Better": { "parent": "QPSchematic", "mType": "EST_Alternate",
		"mSchematicDependencies": [{ "class": "Needs", "mSchematics": ["Plain"] }] } })");
	FTestWorld world(GetGame());
	UQPAdvancedGameSettings* const rules = world->GetSubsystem<UQPAdvancedGameSettings>();
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	const auto count = [manager]
	{
		FSchematics owned;
		manager->GetPurchasedSchematicsOfTypes({ESchematicType::EST_Alternate}, owned);
		return owned.Num();
	};
	FSchematics alternates;
	manager->GetAllSchematicsOfType(ESchematicType::EST_Alternate, alternates);
	rules->SetBoolOptionValue(TEXT("QP.GameRules.UnlockInstantAltRecipes"), true);
	EXPECT_EQ(count(), 0) << "chosen, but not applied";
	rules->ApplyChanges();
	EXPECT_EQ(count(), alternates.Num() - 1);
	manager->GiveAccessToSchematic(Load(TEXT("Plain")), nullptr);
	EXPECT_FALSE(manager->IsSchematicPurchased(Load(TEXT("Better")))) << "not before the next frame";
	world.Step();
	EXPECT_TRUE(manager->IsSchematicPurchased(Load(TEXT("Better"))));
	EXPECT_FALSE(GSuppressAllQPAudioMessages);

	manager->ResetSchematicsOfType(ESchematicType::EST_Alternate);
	EXPECT_EQ(count(), 0);
	EXPECT_TRUE(manager->IsSchematicPurchased(Load(TEXT("Plain"))));
}

TEST_F(Schematics, CanDependOnTheNumberOfBuildings)
{
	Folder.Write(TEXT("Deeds.json"), R"({
		"Needs_Things": { "parent": "QPActorsBuiltDependency", "mActorsBuiltCount": { "Actor": 3 } },
		"Standing": { "parent": "QPSchematic", "mSchematicDependencies": [{ "class": "Needs_Things" }] },
		"Built": { "parent": "QPSchematic", "mSchematicDependencies": [{ "class": "Needs_Things", "mType": "ABT_BuiltTotal" }] },
		"Gone": { "parent": "QPSchematic", "mSchematicDependencies": [{ "class": "Needs_Things", "mType": "ABT_DismantledTotal" }] }
	})");
	FTestWorld world(GetGame());
	const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
	AQPPlayerState* const player = ann->GetPlayerState<AQPPlayerState>();
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world));
	const auto getMet = [&]
	{
		FString met;
		for (const TCHAR* const name : {TEXT("Standing"), TEXT("Built"), TEXT("Gone")})
		{
			met += UQPSchematic::AreSchematicDependenciesMet(Load(name), world) ? name : TEXT("-");
		}
		return met;
	};
	statistics->Stat_ActorBuilt(AActor::StaticClass(), player, 2);
	statistics->Stat_ActorDismantled(AActor::StaticClass(), player, 1);
	statistics->Stat_ActorBuilt(AActor::StaticClass(), nullptr, 5);
	EXPECT_EQ(getMet(), TEXT("---"));
	statistics->Stat_ActorBuilt(AActor::StaticClass(), player, 1);
	EXPECT_EQ(getMet(), TEXT("-Built-")) << "never three at a time";
	statistics->Stat_ActorBuilt(AActor::StaticClass(), player, 1);
	statistics->Stat_ActorDismantled(AActor::StaticClass(), player, 2);
	EXPECT_EQ(getMet(), TEXT("StandingBuiltGone")) << "what stood once counts";
}

TEST_F(Schematics, PickupsUnlockTheirSchematicOnce)
{
	FTestWorld world(GetGame());
	const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	const auto place = [&world](const TCHAR* path)
	{ return Cast<AQPUnlockPickup>(world->SpawnActor(LoadClass<AActor>(nullptr, path), &FTransform::Identity)); };
	const auto take = [&](AQPUnlockPickup* pickup)
	{
		IQPUseableInterface::Execute_OnUse(pickup, ann->GetPawn<AQPCharacterPlayer>(), FUseState());
		return pickup->GetPickupState() == ESchematicPickupState::Collected;
	};
	AQPUnlockPickup* const plain = place(TEXT("/ProgressionTests/Pickup_Plain.Pickup_Plain_C"));
	const AQPUnlockPickup* const same = place(TEXT("/ProgressionTests/Pickup_Plain.Pickup_Plain_C"));
	EXPECT_TRUE(take(plain));
	EXPECT_TRUE(manager->IsSchematicPurchased(Load(TEXT("Plain"))));
	EXPECT_FALSE(IQPUseableInterface::Execute_IsUseable(same)) << "all have it";
	EXPECT_FALSE(take(place(TEXT("/ProgressionTests/Pickup_Blocked.Pickup_Blocked_C")))) << "nobody can have it yet";

	AQPUnlockPickup* const helmet = place(TEXT("/ProgressionTests/Pickup_Large.Pickup_Large_C"));
	const UStaticMeshComponent* const mesh = helmet->FindComponentByClass<UStaticMeshComponent>();
	EXPECT_EQ(mesh->GetRelativeScale3D(), FVector(5, 2.5, 2));
	EXPECT_TRUE(take(helmet));
	EXPECT_FALSE(mesh->IsVisible());
	EXPECT_EQ(helmet->FindComponentByClass<USphereComponent>()->GetCollisionEnabled(), ECollisionEnabled::NoCollision);
}

TEST_F(Schematics, PickupsCanBeLookedAtAndUsed)
{
	FTestWorld world(GetGame());
	FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
	AQPCharacterPlayer* const body = ann->GetPawn<AQPCharacterPlayer>();
	body->SetActorLocation(FVector(2800, 0, 100));
	ann.LookFrom(FVector(2800, 0, 30), FRotator::ZeroRotator);
	for (const TCHAR* const name : {TEXT("Progression/Pickup_OldNotes"), TEXT("Progression/Pickup_MinersHelmet")})
	{
		AQPUnlockPickup* const find =
			world->SpawnActor<AQPUnlockPickup>(LoadSample<AQPUnlockPickup>(name), FVector(3000, 0, 30), FRotator::ZeroRotator);
		EXPECT_TRUE(world.StepUntil([&] { return body->GetBestUsableActor() == find; })) << FString(name);
		body->OnUse();
		EXPECT_EQ(find->GetPickupState(), ESchematicPickupState::Collected);
		world.Step();
		EXPECT_FALSE(body->GetBestUsableActor()) << "it is gone";
	}
}

TEST_F(Schematics, EachHasAtLeastOneReward)
{
	const FTestWorld world(GetGame());
	for (const ESchematicType type :
		{ESchematicType::EST_Tutorial, ESchematicType::EST_Milestone, ESchematicType::EST_MAM, ESchematicType::EST_ResourceSink})
	{
		FSchematics schematics;
		AQPSchematicManager::Get(world)->GetAllSchematicsOfType(type, schematics);
		EXPECT_FALSE(schematics.IsEmpty());
		for (const TSubclassOf<UQPSchematic>& schematic : schematics)
		{
			const auto isUseful = [](const UQPUnlock* unlock)
			{
				const UQPUnlockInfoOnly* const text = Cast<UQPUnlockInfoOnly>(unlock);
				return !text || text->IsA<UQPUnlockCheckmark>() || !text->GetUnlockDescription().IsEmpty();
			};
			EXPECT_TRUE(
				UQPSchematic::GetCost(schematic).IsEmpty() || UQPSchematic::GetUnlocks(schematic).ContainsByPredicate(isUseful))
				<< GetNameSafe(schematic);
		}
	}
}
