#pragma once

#include "Cheats/QPGameplayTest.h"
#include "OpenGameplayTest.generated.h"

/** Makes protected functions of a gameplay test available, as for content. */
UCLASS(Abstract)
class UOpenGameplayTest : public UQPGameplayTest
{
	GENERATED_BODY()
public:
	using UQPGameplayTest::AddTestMetadata;
	using UQPGameplayTest::FinishTest;
};
