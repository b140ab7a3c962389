#include "Components/SkeletalMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"

// Whatever players do, and in whatever order it arrives, the server and all clients soon show the same state.

namespace
{
	constexpr int32 NumPlayers = 3;
	const TCHAR* const Names[NumPlayers] = {TEXT("Ann"), TEXT("Ben"), TEXT("Cleo")};

	/** Describes what every player sees of a body. */
	FString Describe(const AQPCharacterPlayer& body)
	{
		FString text;
		for (const AQPEquipment* const equipment : body.GetActiveEquipments())
		{
			const bool isWorn = equipment && equipment->GetPlayerCharacter() == &body;
			text += GetNameSafe(equipment ? equipment->GetClass() : nullptr) + (isWorn ? TEXT(" ") : TEXT(" (not worn) "));
			text += equipment && equipment->IsHidden() ? TEXT("(hidden) ") : TEXT("");
		}
		int32 numWorn = 0;
		for (const AQPEquipment* const equipment : TActorRange<AQPEquipment>(body.GetWorld()))
		{
			numWorn += equipment->GetPlayerCharacter() == &body;
		}
		const FLinearColor color = body.GetCachedPlayerCustomizationData().PrimaryColor;
		return text + FString::Printf(
						  TEXT("%d worn, health %.0f, lies %d, crouches %d, moves %d, lamp %d, online %d, hidden %d, red %.2f"),
						  numWorn, body.GetHealthComponent()->GetCurrentHealth(), body.IsRagdolled(), body.bIsCrouched,
						  int32(body.GetCharacterMovement()->MovementMode), body.IsFlashlightOn(), body.IsPlayerOnline(),
						  body.IsHidden(), color.R);
	}

	class PlayerReplication : public FJoinedPlayersTest
	{
	protected:
		explicit PlayerReplication(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host) {}

		AQPCharacterPlayer* GetBodyOnServer(int32 player) const
		{
			const AQPPlayerState* const state = FindOnServer(Names[player]);
			return state ? state->GetPawn<AQPCharacterPlayer>() : nullptr;
		}

		void JoinAll()
		{
			for (int32 player = 0; player < NumPlayers; ++player)
			{
				Clients[player] = &Join(Names[player]);
			}
		}

		/** Lets a player do one of the deeds listed below. */
		void Do(int32 player, int32 deed)
		{
			AQPCharacterPlayer* const body = GetBodyOnServer(player);
			const FNetMachine& client = *Clients[player];
			AQPCharacterPlayer* const own = GetBody(client);
			if (!body || !own)
			{
				return;
			}
			const auto wear = [body](const TCHAR* item)
			{
				const TSubclassOf<UQPEquipmentDescriptor> type = LoadClass<UQPEquipmentDescriptor>(nullptr, item);
				const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(UQPEquipmentDescriptor::GetEquipmentClass(type));
				body->GetEquipmentSlot(place)->AddStack(FInventoryStack(1, type));
			};
			const auto move = [&](float range)
			{
				const FVector place(Random.FRandRange(-range, range), Random.FRandRange(-range, range), 200);
				body->TeleportTo(place, FRotator::ZeroRotator);
			};
			const TFunction<void()> deeds[] = {
				[&] { own->ToggleBuildGun(); },
				[&] { own->HotKeyDismantle(); },
				[&] { own->ToggleEquipment(); },
				[&] { own->Server_CycleHandEquipmentPressed(1); },
				[&] { own->ToggleFlashlight(); },
				[&] { own->Crouch(); },
				[&] { own->UnCrouch(); },
				[&] { own->Jump(); },
				[&] { own->ToggleCameraMode(true); },
				[&] { client.Do([&] { GetController(client)->StartRespawn(); }); },
				[&]
				{
					FPlayerCustomizationData look = GetState(client)->GetPlayerCustomizationData();
					look.PrimaryColor.R = Random.FRand();
					GetState(client)->SetPlayerCustomizationData(look);
				},
				[&]
				{
					Bench.RemoveClient(*Clients[player]);
					Clients[player] = &Join(Names[player]);
				},
				[&] { body->RagdollCharacter(true); },
				[&] { body->TakeDamage(20, FDamageEvent(), nullptr, nullptr); },
				[&] { body->GetHealthComponent()->Kill(); },
				[&] { body->RevivePlayerWithFullHealth(); },
				[&] { wear(TEXT("/Game/Equipment/Desc_DrillCase.Desc_DrillCase_C")); },
				[&] { wear(TEXT("/Game/Equipment/Desc_Parachute.Desc_Parachute_C")); },
				// Near the other players, or too far away for them to see the body.
				[&] { move(600); },
				[&] { move(9000); },
			};
			deeds[deed % std::size(deeds)]();
		}

		/**
		 * Describes the first body that a client shows differently from the server. Empty if all agree, also about the bodies of players
		 * who left.
		 */
		FString FindQuarrel() const
		{
			for (AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(Bench.Server))
			{
				for (int32 witness = 0; witness < NumPlayers; ++witness)
				{
					if (!Clients[witness] || body->GetTearOff())
					{
						continue;
					}
					const AQPCharacterPlayer* const copy = Bench.FindCopy(*Clients[witness], body);
					const bool isOwn = body == GetBodyOnServer(witness);
					if (!copy || (isOwn && copy != GetBody(*Clients[witness])) || Describe(*copy) != Describe(*body) ||
						FVector::Dist(copy->GetActorLocation(), body->GetActorLocation()) > 30)
					{
						return FString::Printf(TEXT("%s at %s's machine: %s; really: %s"),
							*body->GetActorRepresentationText().ToString(), Names[witness],
							copy ? *Describe(*copy) : TEXT("nobody"), *Describe(*body));
					}
				}
			}
			return FString();
		}

		FRandomStream Random{1};
		FNetMachine* Clients[NumPlayers] = {};
	};

	class RandomPlayerActions : public PlayerReplication, public testing::WithParamInterface<std::pair<int32, EHost>>
	{
	protected:
		RandomPlayerActions() : PlayerReplication(GetParam().second) {}
	};
}

// Each of these seeds once ended with a body in the wrong place or in outdated colors.
INSTANTIATE_TEST_SUITE_P(Players, RandomPlayerActions,
	testing::Values(std::pair(4, EHost::Dedicated), std::pair(35, EHost::Dedicated), std::pair(45, EHost::Dedicated),
		std::pair(4, EHost::Playing)));

TEST_P(RandomPlayerActions, KeepAllClientsInSync)
{
	Random.Initialize(GetParam().first);
	JoinAll();
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.03f, .Loss = 0.05f});
	for (int32 round = 0; round < 10; ++round)
	{
		FString story;
		for (int32 step = Random.RandRange(2, 10); step > 0; --step)
		{
			const int32 player = Random.RandHelper(NumPlayers);
			const int32 deed = Random.RandHelper(1000);
			story += FString::Printf(TEXT("%s %d, "), Names[player], deed);
			Do(player, deed);
			Bench.Step(Random.RandHelper(14));
		}
		const auto areAllAlive = [&]
		{
			bool areAlive = true;
			for (int32 player = 0; player < NumPlayers; ++player)
			{
				AQPCharacterPlayer* const body = GetBodyOnServer(player);
				areAlive &= body && body->IsAliveAndWell() && !GetController(*Clients[player])->IsRespawning();
				if (body && !GetController(*Clients[player])->IsRespawning())
				{
					body->RevivePlayerWithFullHealth();
				}
			}
			return areAlive;
		};
		ASSERT_TRUE(Bench.StepUntil(areAllAlive)) << story;
		for (int32 player = 0; player < NumPlayers; ++player)
		{
			GetBodyOnServer(player)->TeleportTo(FVector(player * 300, 0, 110), FRotator::ZeroRotator);
		}
		// One player leaves in the middle of an action, and returns.
		const int32 leaver = Random.RandHelper(NumPlayers);
		Do(leaver, Random.RandHelper(1000));
		Bench.Step(Random.RandHelper(14));
		Bench.RemoveClient(*Exchange(Clients[leaver], nullptr));
		Bench.Step(16);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindQuarrel().IsEmpty(); }, 20)) << story << FindQuarrel();
		Clients[leaver] = &Join(Names[leaver]);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindQuarrel().IsEmpty(); }, 20)) << story << FindQuarrel();
	}
}

TEST_F(PlayerReplication, StaysInSyncAfterStandingOnAnotherPlayer)
{
	JoinAll();
	AQPCharacterPlayer* const ann = GetBodyOnServer(0);
	AQPCharacterPlayer* const ben = GetBodyOnServer(1);
	ben->TeleportTo(FVector(1000, 0, 110), FRotator::ZeroRotator);
	Bench.Step(16);
	ann->TeleportTo(ben->GetActorLocation() + FVector(0, 0, 200), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return ann->GetMovementBase() == ben->GetRootComponent(); }));
	Bench.Step(16);
	ann->TeleportTo(FVector(1000, 400, 98), FRotator::ZeroRotator);
	Bench.Step(16);
	ben->TeleportTo(FVector(0, 0, 110), FRotator::ZeroRotator);
	Bench.Step(16);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindQuarrel().IsEmpty(); })) << FindQuarrel();
}
