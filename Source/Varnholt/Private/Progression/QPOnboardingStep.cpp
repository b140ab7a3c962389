#include "Progression/QPOnboardingStep.h"

#include "Progression/QPLoadAssets.h"

TArray<UQPOnboardingStep*> UQPOnboardingStep::GetAllOnboardingStepAssets()
{
	return LoadAllAssets<UQPOnboardingStep>();
}
