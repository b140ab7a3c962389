#include "SampleBuildState.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Holograms/Logistics/QPVehicleHologram.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPRecipe.h"
#include "SampleNewsDisplay.h"

void USampleBuildState::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	OnHologramNudgeFailedDelegate.AddUniqueDynamic(this, &USampleBuildState::TellWhyItStays);
}

void USampleBuildState::TellWhyItStays(AQPHologram* hologram, ENudgeFailReason reason)
{
	const AQPCharacterPlayer* const body = GetBuildGun()->GetInstigatorCharacter();
	USampleNewsDisplay::Tell(body ? body->GetQPPlayerController() : nullptr,
		reason == ENudgeFailReason::NFR_ExceedMaxDistance ? TEXT("The preview is as far from its place as it can be moved")
		: reason == ENudgeFailReason::NFR_IllegalMove     ? TEXT("The preview cannot be moved that way")
														  : TEXT("This preview cannot be moved"));
}

void USampleBuildState::SecondaryFire_Implementation()
{
	Begun = nullptr;
	Super::SecondaryFire_Implementation();
}

void USampleBuildState::OnClick(bool isFinished)
{
	Begun = isFinished ? nullptr : GetHologram();
	const AQPCharacterPlayer* const body = GetBuildGun()->GetInstigatorCharacter();
	if (isFinished && body && GetHologram()->IsA<AQPVehicleHologram>())
	{
		// Without this message, players would not notice that the vehicle was built: the next preview appears at the same place
		// immediately, and reports that there is no room.
		USampleNewsDisplay::Tell(
			body->GetQPPlayerController(), TEXT("Built ") + UQPRecipe::GetRecipeName(GetHologram()->GetRecipe()).ToString());
	}
}

static const FScriptBodyRegistration Click(
	TEXT("BuildGun.Click"), MakeScriptBody([](USampleBuildState* state, bool isFinished) { state->OnClick(isFinished); }));
