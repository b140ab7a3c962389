#include "Components/SkeletalMeshComponent.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureController.h"
#include "Creatures/QPCreatureSpawner.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "EngineUtils.h"
#include "Environment/QPProximitySubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPHealthComponent.h"
#include "EquippedPlayers.h"
#include "GameFramework/DamageType.h"
#include "Kismet/GameplayStatics.h"
#include "Settings/QPGameUserSettings.h"
#include "UObject/Property.h"

namespace
{
	class Creatures : public FEquippedPlayersTest
	{
	protected:
		TArray<AQPCreature*> Find() const
		{
			TArray<AQPCreature*> found;
			for (AQPCreature* const creature : TActorRange<AQPCreature>(Bench.Server.GetWorld()))
			{
				found.Add(creature);
			}
			return found;
		}
	};
}

TEST_F(Creatures, ObeyTheHostilityModeOfEachPlayer)
{
	AQPCreature* const hound = Bench.Server->SpawnActor<AQPCreature>(
		LoadClass<AQPCreature>(nullptr, TEXT("/Game/World/Creature_Hound.Creature_Hound_C")),
		OnServer->GetActorLocation() + FVector(600, 0, 0), FRotator::ZeroRotator);
	const AQPCreatureController* const mind = Cast<AQPCreatureController>(hound->GetController());
	ASSERT_TRUE(mind);
	AQPPlayerState* const ann = GetState(*Ann);
	FindOnServer(TEXT("Ben"))->SetCreatureHostility(EPlayerHostilityMode::PHM_Passive);
	const auto hurt = [&] { UGameplayStatics::ApplyDamage(hound, 1, OnServer->GetController(), nullptr, nullptr); };
	/** State of the creature after Ann has come near, and after she has hurt it. */
	const struct
	{
		EPlayerHostilityMode Mode;
		ECreatureState Near;
		ECreatureState Hurt;
	} modes[] = {
		{EPlayerHostilityMode::PHM_Passive, ECreatureState::CS_Default, ECreatureState::CS_Default},
		{EPlayerHostilityMode::PHM_Retaliate, ECreatureState::CS_Default, ECreatureState::CS_Fight},
		{EPlayerHostilityMode::PHM_Passive, ECreatureState::CS_Default, ECreatureState::CS_Default},
		{EPlayerHostilityMode::PHM_Default, ECreatureState::CS_Alert, ECreatureState::CS_Fight},
	};
	for (const auto& expected : modes)
	{
		ann->SetCreatureHostility(expected.Mode);
		Play(1.2f);
		EXPECT_EQ(mind->GetCreatureState(), expected.Near) << int32(expected.Mode);
		hurt();
		Play(0.6f);
		EXPECT_EQ(mind->GetCreatureState(), expected.Hurt) << int32(expected.Mode);
	}
	EXPECT_TRUE(PlayUntil([&] { return Own->GetIncomingAttackers() == 1; }));

	const TSubclassOf<UDamageType> stun = LoadSample<UDamageType>(TEXT("Players/Damage_Stun"));
	UGameplayStatics::ApplyDamage(hound, 1, OnServer->GetController(), nullptr, stun);
	Play(2);
	EXPECT_EQ(mind->GetCreatureState(), ECreatureState::CS_Default);
	EXPECT_EQ(Own->GetIncomingAttackers(), 0);
	Play(2);
	EXPECT_EQ(mind->GetCreatureState(), ECreatureState::CS_Alert) << "she is still there";
	for (const auto& [way, state] :
		{TPair<double, ECreatureState>{7000, ECreatureState::CS_Default}, {-7000, ECreatureState::CS_Alert}})
	{
		OnServer->TeleportTo(OnServer->GetActorLocation() + FVector(0, way, 0), FRotator::ZeroRotator);
		EXPECT_TRUE(PlayUntil([&, state = state] { return mind->GetCreatureState() == state; }, 2)) << way;
	}
	OnServer->GetHealthComponent()->Kill();
	Play(1);
	EXPECT_EQ(mind->GetCreatureState(), ECreatureState::CS_Default) << "she is dead";
}

TEST_F(Creatures, SpawnNearPlayersButNotNearBases)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Crawlers.json"), R"({
		"Crawler": { "parent": "/Game/World/Creature_Hound.Creature_Hound_C", "mIsArachnid": true },
		"Spawner": {
			"parent": "QPCreatureSpawner",
			"mCreatureClass": "Crawler",
			"mArachnidAlternativeClass": "/Game/World/Creature_Hound.Creature_Hound_C",
			"mNumberOfCreatures": 2,
			"mActivationDistance": 3000
		}
	})");
	AQPCreatureSpawner* const spawner = Bench.Server->SpawnActor<AQPCreatureSpawner>(
		LoadClass<AQPCreatureSpawner>(nullptr, TEXT("/Test/Spawner.Spawner_C")), FVector(4500, 0, 100), FRotator::ZeroRotator);
	const auto bring = [&](double x)
	{
		for (AQPCharacterPlayer* const player : TActorRange<AQPCharacterPlayer>(Bench.Server.GetWorld()))
		{
			player->TeleportTo(FVector(x, player->GetActorLocation().Y, 100), FRotator::ZeroRotator);
		}
		Play(2.5f);
	};
	Play(2.5f);
	EXPECT_EQ(Find().Num(), 0);
	bring(2500);
	ASSERT_EQ(Find().Num(), 2);
	EXPECT_TRUE(Find()[0]->IsArachnid());
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	for (const bool isHidden : {true, false})
	{
		options->SetBoolOptionValue(TEXT("QP.ArachnophobiaMode"), isHidden);
		options->ApplyChanges();
		EXPECT_EQ(Find()[0]->GetMesh()->IsVisible(), !isHidden);
	}

	// A killed creature stays away for some days. The other one returns with the players.
	AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(Bench.Server.GetWorld());
	int32& days = *FindFProperty<FProperty>(time->GetClass(), TEXT("mNumberOfPassedDays"))->ContainerPtrToValuePtr<int32>(time);
	days += 10;
	Find()[0]->GetHealthComponent()->Kill();
	Find()[0]->Destroy();
	bring(0);
	EXPECT_EQ(Find().Num(), 0);
	bring(2500);
	EXPECT_EQ(Find().Num(), 1);
	AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(Bench.Server);
	creatures->SetArachnidCreaturesDisabled(true, ECreatureReplaceAction::DESTROY);
	EXPECT_EQ(Find().Num(), 0);
	Play(2.5f);
	ASSERT_EQ(Find().Num(), 1);
	EXPECT_FALSE(Find()[0]->IsArachnid());
	creatures->ForceTriggerSpawnersInRange();
	EXPECT_EQ(Find().Num(), 2);

	// The days are over, but there is a base nearby now.
	Find()[0]->GetHealthComponent()->Kill();
	Find()[0]->Destroy();
	days += 3;
	AQPProximitySubsystem* const bases = AQPProximitySubsystem::GetProximitySubsystem(spawner);
	bases->RegisterFactoryBuildingToProximitySystem(spawner->GetActorLocation(), 5);
	Play(2.5f);
	EXPECT_EQ(Find().Num(), 1);
	bases->RemoveFactoryBuildingToProximitySystem(spawner->GetActorLocation(), 5);
	Play(2.5f);
	ASSERT_EQ(Find().Num(), 2);

	// Scanners find the place as long as a creature is alive there.
	const auto isFound = [&]
	{
		FScannableActorDetails found;
		const TSubclassOf<UQPItemDescriptor> hounds = LoadSample<UQPItemDescriptor>(TEXT("World/Desc_Hounds"));
		return AQPScannableSubsystem::Get(spawner)->FindClosestObject(hounds, FVector::ZeroVector, found) &&
			   found.Actor.Get() == spawner;
	};
	for (const AQPCreature* const creature : Find())
	{
		EXPECT_TRUE(isFound());
		creature->GetHealthComponent()->Kill();
	}
	EXPECT_FALSE(isFound());
	spawner->Destroy();
}
