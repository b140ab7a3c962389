#pragma once

#include "CampBuilder.h"
#include "Cheats/QPGameplayTest.h"
#include "Templates/Function.h"
#include "SampleFactoryTest.generated.h"

/**
 * Builds something, then waits for one thing after the other. A new one needs no class. Content derives from `Test_Factory` and names the
 * function that builds, and that says what shall come of it:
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
 * It passes when all of it has come. What it builds is gone afterwards; what is no building is named with AddTestActor.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleFactoryTest : public UQPGameplayTest
{
	GENERATED_BODY()
public:
	/** Nothing but air, high above the first player: 80 metres of it along X, as many along Y. */
	const FCampBuilder& GetSite() const { return *Site; }
	const FTransform& GetPlace() const { return Place; }

	/** Once all before it has come. */
	void Expect(const TCHAR* what, TFunction<bool()> hasCome);
	/** The same for what the test does on the way. */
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
	/** Those that are still to come. */
	TArray<FExpectation> Expectations;
	/** Somebody may take one down meanwhile. */
	TArray<TWeakObjectPtr<AActor>> Buildings;
};
