#include "Framework/QPMainMenuState.h"

#include "Framework/QPFrontendStateComponent.h"

AQPMainMenuState::AQPMainMenuState()
{
	mFrontendState = CreateDefaultSubobject<UQPFrontendStateComponent>(TEXT("FrontendState"));
}
