#pragma once

#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Components/BoxComponent.h"
#include "JoinedPlayers.h"

/** Ann moves on her client and on the server, and Ben sees her on his client. */
class FMovingPlayersTest : public FJoinedPlayersTest
{
protected:
	using FJoinedPlayersTest::FJoinedPlayersTest;
	static constexpr float Frame = 1.f / 60;
	static constexpr double LadderHeight = 600;

	void SetUp() override
	{
		Ann = &Join(TEXT("Ann"));
		Ben = &Join(TEXT("Ben"));
		Own = GetBody(*Ann);
		OnServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, OnServer); }));
		Seen = Bench.FindCopy(*Ben, OnServer);
		Bench.Step(32);
		Bench.CountCalls(Bench.Server, TEXT("ClientAdjustPosition"), Corrections);
	}

	/** Gives Ann another body, beside the first one. */
	void TakeBody(UClass* type)
	{
		AController* const controller = OnServer->GetController();
		OnServer = Bench.Server->SpawnActor<AQPCharacterPlayer>(type, FVector(0, 1000, 100), FRotator::ZeroRotator);
		controller->Possess(OnServer);
		ASSERT_TRUE(Bench.StepUntil(
			[&]
			{
				const AQPCharacterPlayer* const own = GetBody(*Ann);
				return own && own == Bench.FindCopy(*Ann, OnServer) && Bench.FindCopy(*Ben, OnServer);
			}));
		Own = Bench.FindCopy(*Ann, OnServer);
		Seen = Bench.FindCopy(*Ben, OnServer);
	}
	/** Gives Ann a body that can vault over low walls. */
	void TakeVaultingBody()
	{
		VaultingContent = MakeUnique<FContentFolder>(TEXT("/Test/"));
		VaultingContent->Write(TEXT("Climber.json"), R"({
			"Climber": {
				"parent": "/Game/Players/BP_Player.BP_Player_C",
				"components": { "CharMoveComp": { "mEnableVaultPrototype": true } }
			}
		})");
		TakeBody(LoadClass<AQPCharacterPlayer>(nullptr, TEXT("/Test/Climber.Climber_C")));
	}
	/** Builds the same thing on the server and on both clients. */
	template <typename Function>
	void Build(Function&& build)
	{
		for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
		{
			build(world->SpawnActor<AActor>());
		}
	}
	static void AddBox(
		AActor* actor, const FVector& place, const FVector& extent, const FRotator& rotation = FRotator::ZeroRotator)
	{
		UBoxComponent* const box = NewObject<UBoxComponent>(actor);
		box->InitBoxExtent(extent);
		box->SetCollisionProfileName(TEXT("BlockAll"));
		box->SetWorldLocationAndRotation(place, rotation);
		box->RegisterComponent();
	}
	/** Builds two ladders, one above the other, on the side of a block. `foot` is their lower end, and climbers look along X. */
	void BuildLadder(const FVector& foot)
	{
		Build(
			[&foot](AActor* actor)
			{
				AddBox(actor, FVector(foot.X + 1000, foot.Y, LadderHeight / 2), FVector(980, 500, LadderHeight / 2));
				for (const double middle : {LadderHeight / 4, LadderHeight * 3 / 4})
				{
					UQPLadderComponent* const ladder = NewObject<UQPLadderComponent>(actor);
					ladder->InitBoxExtent(FVector(20, 50, LadderHeight / 4));
					ladder->SetWorldLocation(FVector(foot.X, foot.Y, middle));
					ladder->RegisterComponent();
				}
			});
	}
	void Go(float seconds, const FVector& direction = FVector::ForwardVector)
	{
		for (float time = 0; time < seconds; time += Frame)
		{
			Own->AddMovementInput(direction);
			Bench.Step(1, Frame);
		}
	}
	/** Moves until the condition holds. Returns false if it does not hold within `atMost` seconds. */
	bool GoUntil(TFunctionRef<bool()> condition, const FVector& direction = FVector::ForwardVector, float atMost = 4.f)
	{
		for (float time = 0; time < atMost && !condition(); time += Frame)
		{
			Go(Frame, direction);
		}
		return condition();
	}
	/** Distance between Ann's body on the server and on her client, in cm. */
	double Gap() const { return FVector::Dist(Own->GetActorLocation(), OnServer->GetActorLocation()); }

	FNetMachine* Ann = nullptr;
	FNetMachine* Ben = nullptr;
	AQPCharacterPlayer* Own = nullptr;
	AQPCharacterPlayer* OnServer = nullptr;
	AQPCharacterPlayer* Seen = nullptr;
	int32 Corrections = 0;

private:
	/** Class of the vaulting body. Has to exist as long as the body. */
	TUniquePtr<FContentFolder> VaultingContent;
};
