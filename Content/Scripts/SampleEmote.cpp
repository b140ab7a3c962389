#include "SampleEmote.h"

#include "AkAudioEvent.h"
#include "Animation/AnimMontage.h"
#include "Camera/CameraTypes.h"
#include "CameraAnimationSequence.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"

void USampleEmote::Show(bool isToOneself)
{
	constexpr float Blend = 0.2f;
	if (isToOneself)
	{
		PlayEmoteMontage_1P(Movement);
		PlayEmoteCameraAnim(
			Sway, 1.f, 1.f, Blend, Blend, false, false, ECameraShakePlaySpace::CameraLocal, FRotator::ZeroRotator);
	}
	else
	{
		PlayEmoteMontage_3P(Movement);
	}
	PlayEmoteSFX(Sound);
}

namespace
{
	const FScriptBodyRegistration ToOneself(
		TEXT("Emotes.ShowToOneself"), MakeScriptBody([](USampleEmote* self) { self->Show(true); }));
	const FScriptBodyRegistration ToOthers(
		TEXT("Emotes.ShowToOthers"), MakeScriptBody([](USampleEmote* self) { self->Show(false); }));
}
