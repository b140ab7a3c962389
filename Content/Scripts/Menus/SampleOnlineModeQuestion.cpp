#include "SampleOnlineModeQuestion.h"

#include "Framework/QPNetlaceModeModel.h"
#include "SampleWidgets.h"

void USampleOnlineModeQuestion::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
}

void USampleOnlineModeQuestion::SamePlatform()
{
	CastChecked<UQPNetlaceModeModel>(mInstigator.Get())->SetSelectedMode(ENetlaceMode::PlatformOnly);
}

void USampleOnlineModeQuestion::Everybody()
{
	CastChecked<UQPNetlaceModeModel>(mInstigator.Get())->SetSelectedMode(ENetlaceMode::CrossPlay);
}
