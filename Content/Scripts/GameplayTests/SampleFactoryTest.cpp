#include "SampleFactoryTest.h"

#include "Cheats/QPTestManager.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

static FVector FindFirstPlayer(const UWorld* world)
{
	for (const APlayerController* const player : TActorRange<APlayerController>(world))
	{
		if (const APawn* const body = player->GetPawn())
		{
			return body->GetActorLocation();
		}
	}
	return FVector::ZeroVector;
}

void USampleFactoryTest::OnTestStarted()
{
	constexpr double Above = 8000;
	constexpr double Room = 8000;
	TArray<UQPGameplayTest*> tests;
	GetTestManager()->GetRunningGameplayTests(tests);
	Place.SetLocation(FindFirstPlayer(GetWorld()) + FVector(0, Room * tests.Find(this), Above));
	Site = MakeUnique<FCampBuilder>(GetWorld(), Place);
	Super::OnTestStarted();
	for (AActor* const actor : mTestOwnedActors)
	{
		if (IsValid(actor))
		{
			Buildings.Add(actor);
		}
	}
}

void USampleFactoryTest::Expect(const TCHAR* what, TFunction<bool()> hasCome)
{
	Expectations.Add({what, MoveTemp(hasCome)});
}

void USampleFactoryTest::Then(TFunction<void()> act)
{
	const auto doIt = [act = MoveTemp(act)]
	{
		act();
		return true;
	};
	Expectations.Add({FString(), doIt});
}

void USampleFactoryTest::TickRunningTest(float dt)
{
	if (Buildings.ContainsByPredicate([](const TWeakObjectPtr<AActor>& building) { return !building.IsValid(); }))
	{
		AddError(INVTEXT("A building has gone that the test needs"));
		FinishTest(EQPGameplayTestResult::Failed);
		return;
	}
	while (!Expectations.IsEmpty() && Expectations[0].HasCome())
	{
		Expectations.RemoveAt(0);
	}
	if (Expectations.IsEmpty())
	{
		FinishTest(EQPGameplayTestResult::Passed);
		return;
	}
	Super::TickRunningTest(dt);
}

void USampleFactoryTest::OnTestFinished()
{
	if (!Expectations.IsEmpty())
	{
		AddInfo(FText::FromString(TEXT("Still to come: ") + Expectations[0].What), GetClass()->GetName());
	}
	Super::OnTestFinished();
}
