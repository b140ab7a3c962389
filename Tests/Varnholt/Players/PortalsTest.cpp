#include "JoinedPlayers.h"

#include "BuildGun/QPBuildGun.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "UObject/Property.h"

namespace
{
	/** One portal stands in front of the player start. The other one is 300 m away and faces to the right. */
	class Portals : public FJoinedPlayersTest
	{
	protected:
		explicit Portals(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host)
		{
			for (AActor* const portal : {static_cast<AActor*>(Main), static_cast<AActor*>(Far)})
			{
				AActor* const plant =
					Build<AActor>(TEXT("Power/Build_Battery"), portal->GetActorLocation() + FVector(0, 1000, 0), 0);
				plant->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(1000);
				plant->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
					portal->FindComponentByClass<UQPPowerConnectionComponent>());
			}
			Set(Main, TEXT("mHeatUpCycleTime"), HeatUpTime);
			Refuel(20);
			Bench.Step(16);
		}

		template <typename T>
		T* Build(const TCHAR* name, const FVector& place, float yaw) const
		{
			const FString path = FString::Printf(TEXT("/Game/%s.%s_C"), name, FCString::Strrchr(name, u'/') + 1);
			return CastChecked<T>(
				Bench.Server->SpawnActor<AActor>(LoadClass<AActor>(nullptr, *path), place, FRotator(0, yaw, 0)));
		}
		static void Set(UObject* object, const TCHAR* member, float value)
		{
			*object->GetClass()->FindPropertyByName(member)->ContainerPtrToValuePtr<float>(object) = value;
		}
		void Refuel(int32 num) const
		{
			Main->GetFuelInventory()->Empty();
			Main->GetFuelInventory()->AddStack(FInventoryStack(num, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_BoostCell"))));
		}
		void Open()
		{
			Main->MakeLinkToPortal(Far);
			ASSERT_EQ(Main->GetLinkedPortal(), Far);
			ASSERT_TRUE(Bench.StepUntil([&] { return Main->IsPortalTraversable() && Far->IsPortalTraversable(); }, 15));
		}
		AQPCharacterPlayer* OnServer(const TCHAR* name) const
		{
			return Cast<AQPCharacterPlayer>(FindOnServer(name)->GetOwnedPawn());
		}
		/** Places a player in front of the main portal, on the server and on the client. */
		void Place(const FNetMachine& client, const TCHAR* name, double side)
		{
			AQPCharacterPlayer* const body = OnServer(name);
			body->TeleportTo(Main->GetActorLocation() + FVector(-400, side, 100), FRotator::ZeroRotator);
			client.GetController()->SetControlRotation(FRotator::ZeroRotator);
			Bench.StepUntil([&] { return FVector::Dist(GetBody(client)->GetActorLocation(), body->GetActorLocation()) < 5; });
		}
		/** Expects the body in front of the far portal, active and visible. */
		void ExpectAtFarPortal(const AQPCharacterPlayer* body) const
		{
			ASSERT_TRUE(body);
			const FVector place = FarTransform.InverseTransformPosition(body->GetActorLocation());
			EXPECT_LT(FMath::Abs(place.X), 1500) << place.ToString();
			EXPECT_LT(FMath::Abs(place.Y), 400) << place.ToString();
			EXPECT_GT(place.Z, 0) << "nobody falls through the ground";
			EXPECT_FALSE(body->GetPortalData().Valid);
			EXPECT_FALSE(body->IsHidden());
			EXPECT_FALSE(body->IsHeld(EQPBodyHold::Portal));
		}
		void ExpectAlike() const
		{
			const AQPBuildablePortal* const main = StandingMain.Get();
			const AQPBuildablePortalBase* const far = StandingFar.Get();
			const bool areLinked = main && far && main->GetLinkedPortal() == far;
			for (const AQPBuildablePortalBase* const portal : {static_cast<const AQPBuildablePortalBase*>(main), far})
			{
				if (portal)
				{
					EXPECT_EQ(portal->GetLinkedPortal() != nullptr, areLinked);
					EXPECT_EQ(portal->IsPortalTraversable(), areLinked && main->IsPortalTraversable());
				}
			}
		}

		static constexpr float HeatUpTime = 2.f;
		AQPBuildablePortal* Main = Build<AQPBuildablePortal>(TEXT("Portals/Build_Portal"), FVector(3000, 0, 0), 180);
		AQPBuildablePortalBase* Far = Build<AQPBuildablePortalBase>(TEXT("Portals/Build_FarPortal"), FVector(3000, 30000, 0), 90);
		const FTransform FarTransform = Far->GetActorTransform();
		/** Weak pointers to both portals, which may be dismantled while somebody travels. */
		const TWeakObjectPtr<AQPBuildablePortal> StandingMain{Main};
		const TWeakObjectPtr<AQPBuildablePortalBase> StandingFar{Far};
	};

	class PortalsOfAHost : public Portals
	{
	protected:
		PortalsOfAHost() : Portals(EHost::Playing) {}
	};

	struct FTrouble
	{
		const char* Name;
		/** Called while Ann is between the portals. */
		void (*Happen)(FNetBench& bench, FNetMachine& ann, AQPCharacterPlayer& body, AQPBuildablePortalBase& main,
			AQPBuildablePortalBase& far);
		friend void PrintTo(const FTrouble& trouble, std::ostream* out) { *out << trouble.Name; }
	};
	const FTrouble Troubles[] = {
		{"EntranceTakenDown", [](auto&, auto&, auto&, auto& main, auto&) { IQPDismantleInterface::Execute_Dismantle(&main); }},
		{"ExitTakenDown", [](auto&, auto&, auto&, auto&, auto& far) { IQPDismantleInterface::Execute_Dismantle(&far); }},
		{"PowerLost",
			[](auto&, auto&, auto&, auto& main, auto& far)
			{
				for (AQPBuildablePortalBase* const portal : {&main, &far})
				{
					portal->template FindComponentByClass<UQPPowerConnectionComponent>()->ClearHiddenConnections();
				}
			}},
		{"FuelLost",
			[](auto&, auto&, auto&, auto& main, auto&) { static_cast<AQPBuildablePortal&>(main).GetFuelInventory()->Empty(); }},
		{"Killed", [](auto&, auto&, auto& body, auto&, auto&) { body.GetHealthComponent()->Kill(); }},
		{"LineLost", [](auto& bench, auto& ann, auto&, auto&, auto&) { bench.RemoveClient(ann); }},
	};
	class TroubledPortals : public Portals, public testing::WithParamInterface<FTrouble>
	{
	};
}

TEST_F(Portals, TransportTwoPlayersAtOnceDespiteLag)
{
	// After some months, a float with the server's time has steps of two seconds. Here, it is rounded down when they come out.
	Bench.Server->TimeSeconds = 20'000'000.5;
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Open();
	Place(ann, TEXT("Ann"), -70);
	Place(ben, TEXT("Ben"), 70);
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	// Makes the journey long enough for another player to join meanwhile.
	Set(Main, TEXT("mMaxPortalTravelTime"), 8);
	Bench.HoldCalls(ann, TEXT("Server_NotifyPortalLevelStreamingComplete"));
	for (const FNetMachine* const client : {&ann, &ben})
	{
		client->GetScreen().Press(EKeys::W);
	}
	AQPCharacterPlayer* const annsBody = OnServer(TEXT("Ann"));
	AQPCharacterPlayer* const bensBody = OnServer(TEXT("Ben"));
	ASSERT_TRUE(Bench.StepUntil([&] { return annsBody->IsInPortal() && bensBody->IsInPortal(); }));
	EXPECT_NEAR(annsBody->GetPortalData().TotalPortalDistance, 0.3, 0.01);
	EXPECT_TRUE(annsBody->GetActiveEquipments().IsEmpty());
	annsBody->TakeDamage(10, FDamageEvent(), nullptr, nullptr);
	EXPECT_EQ(annsBody->GetHealthPercentage(), 1.f) << "players in portals take no damage";

	bensBody->Server_SetOverrideEquipment(bensBody->GetBuildGun());

	FNetMachine& cid = Join(TEXT("Cid"));
	// Cid's new body still sinks to the ground, which may need a correction.
	Bench.Step(Second / 2);
	ASSERT_TRUE(annsBody->IsInPortal());
	int32 numCorrections = 0;
	Bench.CountCalls(Bench.Server, TEXT("ClientAdjustPosition"), numCorrections);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(cid, annsBody) || !annsBody->IsInPortal(); }));
	if (const AQPCharacterPlayer* const seen = Bench.FindCopy(cid, annsBody))
	{
		EXPECT_TRUE(seen->IsHidden()) << "for latecomers, too";
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return !bensBody->GetPortalData().Valid && !annsBody->GetPortalData().Valid; }));
	for (const FNetMachine* const client : {&ann, &ben})
	{
		client->GetScreen().Release(EKeys::W);
	}
	Bench.Step(64);
	const TPair<FNetMachine*, AQPCharacterPlayer*> travellers[] = {{&ann, annsBody}, {&ben, bensBody}};
	for (const auto& [client, body] : travellers)
	{
		ExpectAtFarPortal(body);
		ExpectAtFarPortal(GetBody(*client));
		EXPECT_LT(FVector::Dist(GetBody(*client)->GetActorLocation(), body->GetActorLocation()), 5);
		EXPECT_NEAR(client->GetController()->GetControlRotation().GetNormalized().Yaw, 90, 1) << "out at the front";
		EXPECT_FALSE(client->GetController()->IsMoveInputIgnored());
	}
	EXPECT_GT(FVector::Dist(annsBody->GetActorLocation(), bensBody->GetActorLocation()), 100);
	EXPECT_EQ(numCorrections, 0) << "nobody's view is pulled along behind";
	EXPECT_FALSE(annsBody->GetActiveEquipments().IsEmpty()) << "she wears her things again";
	ben.GetScreen().Tap(EKeys::Q);
	EXPECT_TRUE(Bench.StepUntil([&] { return bensBody->IsBuildGunEquipped(); }));
}

TEST_F(PortalsOfAHost, LetTheHostRunThroughAndBack)
{
	AQPCharacterPlayer* const body = GetBody(Bench.Server);
	Open();
	body->TeleportTo(Main->GetActorLocation() + FVector(-400, 0, 100), FRotator::ZeroRotator);
	Bench.Server.GetController()->SetControlRotation(FRotator::ZeroRotator);
	ExpectOnScreen(Bench, Bench.Server, TEXT("Portal: is open. Walk into its opening to get to Far Portal"));
	Bench.Server.GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return body->IsInPortal(); }));
	ASSERT_TRUE(Bench.StepUntil([&] { return !body->GetPortalData().Valid; }));
	EXPECT_GT(body->GetVelocity().Y, 500) << "the host runs on without stopping";
	ExpectAtFarPortal(body);
	Bench.Step(Second);
	Bench.Server.GetController()->SetControlRotation(FRotator(0, -90, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return body->IsInPortal(); }));
	ASSERT_TRUE(Bench.StepUntil([&] { return !body->GetPortalData().Valid; }));
	EXPECT_LT(FVector::Dist2D(body->GetActorLocation(), Main->GetActorLocation()), 500);
	Bench.Server.GetScreen().Release(EKeys::W);
	Bench.Server.GetScreen().Tap(EKeys::Q);
	EXPECT_TRUE(Bench.StepUntil([&] { return body->IsBuildGunEquipped(); }));
}

INSTANTIATE_TEST_SUITE_P(, TroubledPortals, testing::ValuesIn(Troubles), [](const auto& trouble) { return trouble.param.Name; });

TEST_P(TroubledPortals, PlayersInsideStillArrive)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Open();
	Place(ann, TEXT("Ann"), 0);
	AQPCharacterPlayer* const body = OnServer(TEXT("Ann"));
	ann.GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return body->IsInPortal(); }));
	ann.GetScreen().Release(EKeys::W);
	GetParam().Happen(Bench, ann, *body, *Main, *Far);
	EXPECT_TRUE(Bench.StepUntil([&] { return !body->GetPortalData().Valid; }));
	Bench.Step(32);
	ExpectAtFarPortal(body);
	ExpectAlike();
}

TEST_F(Portals, RejectTravelRequestsFromClients)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = OnServer(TEXT("Ann"));
	const auto tryToTravel = [&]
	{
		ann.Do([&] { GetBody(ann)->StartPortal(Bench.FindCopy(ann, Main), Bench.FindCopy(ann, Far)); });
		Bench.FindCopy(ann, Main)->MakeLinkToPortal(Bench.FindCopy(ann, Far));
		Bench.Step(32);
		return body->GetPortalData().Valid || Main->GetLinkedPortal();
	};
	EXPECT_FALSE(tryToTravel());
	// A closed portal is only a frame to walk through.
	Place(ann, TEXT("Ann"), 0);
	ann.GetScreen().Press(EKeys::W);
	EXPECT_TRUE(Bench.StepUntil([&] { return body->GetActorLocation().X > Main->GetActorLocation().X + 100; }));
	EXPECT_FALSE(body->GetPortalData().Valid);
}

TEST_F(Portals, UnnamedPortalsAreNumbered)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildablePortalBase* const farther =
		Build<AQPBuildablePortalBase>(TEXT("Portals/Build_FarPortal"), FVector(3000, 40000, 0), 90);
	Bench.Step(16);
	OpenThing(Bench, ann, Main);
	ExpectOnScreen(Bench, ann, TEXT("Far Portal 2, 400 m: no power"));
	farther->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		Far->FindComponentByClass<UQPPowerConnectionComponent>());
	PressOnScreen(Bench, ann, TEXT("Link to Far Portal 2"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Main->GetLinkedPortal() == farther; }));
	PressOnScreen(Bench, ann, TEXT("Remove link"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !Main->GetLinkedPortal(); }));
}

TEST_F(Portals, HeatUpConsumeFuelAndCoolDown)
{
	TArray<FQPPortalLinkCandidate> candidates;
	Main->PopulatePortalLinkCandidates(candidates);
	ASSERT_EQ(candidates.Num(), 2);
	for (const FQPPortalLinkCandidate& candidate : candidates)
	{
		EXPECT_EQ(candidate.State,
			candidate.Portal == Main ? EQPPortalLinkCandidateState::NotSatellitePortal : EQPPortalLinkCandidateState::Available);
	}
	EXPECT_EQ(Far->CanLinkToPortal(Far), EQPPortalLinkCandidateState::NotMasterPortal);
	const auto opensWithin = [&](float seconds) { return Bench.StepUntil([&] { return Main->IsPortalTraversable(); }, seconds); };

	// The portal needs five pieces of fuel for the first start, and ten after each stop.
	Refuel(4);
	Main->MakeLinkToPortal(Far);
	EXPECT_FALSE(opensWithin(HeatUpTime + 1));
	Refuel(5);
	EXPECT_TRUE(opensWithin(HeatUpTime + 1));
	EXPECT_EQ(Main->GetFuelInventory()->GetNumItems(nullptr), 4);
	const UQPPowerInfoComponent* const power = Main->GetPowerInfo();
	EXPECT_EQ(power->GetTargetConsumption(), 10);
	Main->OnPlayerTeleportBegin(nullptr, Far, 5);
	EXPECT_EQ(power->GetTargetConsumption(), Main->CalculatePowerConsumptionForDistance(5)) << "the larger of both";
	Bench.Step(48);
	EXPECT_EQ(power->GetTargetConsumption(), 10);

	Refuel(9);
	Main->SetIsProductionPaused(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Main->IsPortalTraversable() && !Far->IsPortalTraversable(); }));
	EXPECT_EQ(Main->GetCurrentHeatUpProgress(), 0);
	Main->SetIsProductionPaused(false);
	EXPECT_FALSE(opensWithin(HeatUpTime + 6));
	Refuel(10);
	EXPECT_TRUE(opensWithin(HeatUpTime + 1));

	// After a disconnection, the portal waits for its cooldown before it heats up again, even if it is linked at once.
	Refuel(20);
	Main->DisconnectLinkedPortal();
	ExpectAlike();
	Main->MakeLinkToPortal(Far);
	EXPECT_FALSE(opensWithin(HeatUpTime + 2.5f));
	EXPECT_TRUE(opensWithin(5));

	// Without fuel, it also closes if its content requires none for the next start.
	Set(Main, TEXT("mMinFuelToStartProducingAfterAbruptStop"), 0);
	Main->GetFuelInventory()->Empty();
	EXPECT_TRUE(Bench.StepUntil([&] { return !Main->IsPortalTraversable(); }, 30));
}
