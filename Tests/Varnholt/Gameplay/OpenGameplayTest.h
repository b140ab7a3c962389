#pragma once

#include "Cheats/QPGameplayTest.h"
#include "OpenGameplayTest.generated.h"

/** Lets the functions of a test do what its content can. */
UCLASS(Abstract)
class UOpenGameplayTest : public UQPGameplayTest
{
	GENERATED_BODY()
public:
	using UQPGameplayTest::FinishTest;
};
