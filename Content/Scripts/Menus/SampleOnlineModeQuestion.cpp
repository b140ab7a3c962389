#include "SampleOnlineModeQuestion.h"

#include "Framework/QPNetlaceModeModel.h"
#include "SampleWidgets.h"

void USampleOnlineModeQuestion::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	ShowChoice();
}

void USampleOnlineModeQuestion::ShowChoice() const
{
	const UQPNetlaceModeModel* const model = Cast<UQPNetlaceModeModel>(mInstigator.Get());
	const ENetlaceMode mode = model ? model->GetSelectedMode() : ENetlaceMode::Undefined;
	ShowText(*this, TEXT("Choice"),
		mode == ENetlaceMode::CrossPlay      ? INVTEXT("You can play with everybody.")
		: mode == ENetlaceMode::PlatformOnly ? INVTEXT("You can only play with people who use the same kind of device.")
											 : INVTEXT("With whom do you want to play?"));
}

void USampleOnlineModeQuestion::Choose(ENetlaceMode mode) const
{
	CastChecked<UQPNetlaceModeModel>(mInstigator.Get())->SetSelectedMode(mode);
	ShowChoice();
}

void USampleOnlineModeQuestion::SamePlatform()
{
	Choose(ENetlaceMode::PlatformOnly);
}

void USampleOnlineModeQuestion::Everybody()
{
	Choose(ENetlaceMode::CrossPlay);
}
