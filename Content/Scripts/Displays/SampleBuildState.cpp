#include "SampleBuildState.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPRecipe.h"
#include "SampleNewsDisplay.h"

void USampleBuildState::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	Built = nullptr;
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
	Built = nullptr;
	Super::SecondaryFire_Implementation();
}

void USampleBuildState::Client_OnBuildableFailedConstruction_Implementation(FNetConstructionID netConstructionID)
{
	Super::Client_OnBuildableFailedConstruction_Implementation(netConstructionID);
	--NumBuilt;
}

void USampleBuildState::OnZoopUpdated_Implementation(float currentZoop, float maxZoop, const FVector& zoopLocation)
{
	Super::OnZoopUpdated_Implementation(currentZoop, maxZoop, zoopLocation);
	RowLength = FMath::RoundToInt(currentZoop);
	EndOfRow = zoopLocation;
}

void USampleBuildState::OnClick(bool isFinished)
{
	RowLength = 0;
	NumBuilt = isFinished && HasJustBuilt() ? NumBuilt + 1 : 1;
	Begun = isFinished ? nullptr : GetHologram();
	Built = isFinished ? GetHologram()->GetRecipe() : nullptr;
	if (const auto* const track = isFinished ? Cast<AQPRailroadTrackHologram>(GetHologram()) : nullptr)
	{
		EndOfTrack = track->GetActorTransform().TransformPosition(track->GetSplineData().Last().Location);
	}
	if (const AQPCharacterPlayer* const body = GetBuildGun()->GetInstigatorCharacter())
	{
		body->GetActorEyesViewPoint(Eyes, View);
	}
}

bool USampleBuildState::HasJustBuilt() const
{
	constexpr double AStep = 50;
	const AQPCharacterPlayer* const body = GetBuildGun()->GetInstigatorCharacter();
	if (!body || !Built || NumBuilt <= 0 || !GetHologram() || GetHologram()->GetRecipe() != Built)
	{
		return false;
	}
	FVector eyes;
	FRotator view;
	body->GetActorEyesViewPoint(eyes, view);
	return FVector::Dist(eyes, Eyes) < AStep && view.Equals(View, 1);
}

static const FScriptBodyRegistration Click(
	TEXT("BuildGun.Click"), MakeScriptBody([](USampleBuildState* state, bool isFinished) { state->OnClick(isFinished); }));
