#pragma once

#include "CampBuilder.h"
#include "Cheats/QPGameplayTest.h"
#include "Templates/Function.h"
#include "SampleFactoryTest.generated.h"

/**
 * Builds something, then waits for one result after the other. Passes when all of them have come.
 *
 * A new test needs no C++ class. Add a JSON entry that derives from `Test_Factory` and names a function. The function builds something and
 * lists the expected results:
 *
 *	"Test_Mill": { "parent": "Test_Factory", "mDisplayName": "A mill grinds", "events": { "K2_OnTestStarted": "Tests.Mill" } }
 *
 *	const FScriptBodyRegistration Mill(TEXT("Tests.Mill"),
 *		MakeScriptBody([](USampleFactoryTest* test)
 *			{
 *				const AQPBuildableStorage* const flour = test->GetSite().BuildContainer({0, 0, 0});
 *				test->Expect(TEXT("flour arrives"), [flour] { return !flour->GetStorageInventory()->IsEmpty(); });
 *			}));
 *
 * The buildings are removed after the test. Other actors are removed only if they were registered with AddTestActor.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleFactoryTest : public UQPGameplayTest
{
	GENERATED_BODY()
public:
	/** Builder for an empty area of 80 by 80 m, high above the first player. */
	const FCampBuilder& GetSite() const { return *Site; }
	const FTransform& GetPlace() const { return Place; }

	/** Waits until the function returns true. Expectations are checked one after the other. */
	void Expect(const TCHAR* what, TFunction<bool()> hasCome);
	/** Calls the function once all earlier expectations are met. */
	void Then(TFunction<void()> act);

protected:
	void OnTestStarted() override;
	void TickRunningTest(float dt) override;
	void OnTestFinished() override;

private:
	struct FExpectation
	{
		FString What;
		TFunction<bool()> HasCome;
	};

	TUniquePtr<FCampBuilder> Site;
	FTransform Place;
	/** Expectations that are not met yet. */
	TArray<FExpectation> Expectations;
	/** Weak, because a player may dismantle a building during the test. */
	TArray<TWeakObjectPtr<AActor>> Buildings;
};
