#include "Interface/QPSequence.h"

#include "Camera/PlayerCameraManager.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PawnMovementComponent.h"
#include "GameFramework/PlayerController.h"

// Key frames

template <typename Section>
static void AddSection(TArray<Section>& sections, const Section& section)
{
	const int32 index =
		sections.IndexOfByPredicate([&](const Section& other) { return other.SectionFrameTime >= section.SectionFrameTime; });
	if (index == INDEX_NONE)
	{
		sections.Add(section);
	}
	else if (sections[index].SectionFrameTime == section.SectionFrameTime)
	{
		sections[index] = section;
	}
	else
	{
		sections.Insert(section, index);
	}
}

static FQPSequenceFloatKeyFrame MakeKey(FFrameTime frameTime, double value)
{
	FQPSequenceFloatKeyFrame key;
	key.KeyFrameTime = frameTime;
	key.IsSet = true;
	key.Value = float(value);
	return key;
}

static FQPSequenceVectorSection MakeSection(FFrameTime frameTime, const FVector& value)
{
	FQPSequenceVectorSection section;
	section.SectionFrameTime = frameTime;
	section.X = MakeKey(frameTime, value.X);
	section.Y = MakeKey(frameTime, value.Y);
	section.Z = MakeKey(frameTime, value.Z);
	return section;
}

void FQPSequence::AddLocationKey(FFrameTime frameTime, const FVector& location)
{
	AddSection(LocationTrack.VectorSections, MakeSection(frameTime, location));
}

void FQPSequence::AddRotationKey(FFrameTime frameTime, const FRotator& rotation)
{
	AddSection(RotationTrack.VectorSections, MakeSection(frameTime, FVector(rotation.Roll, rotation.Pitch, rotation.Yaw)));
}

void FQPSequence::AddFOVKey(FFrameTime frameTime, float degrees)
{
	FQPSequenceFloatSection section;
	section.SectionFrameTime = frameTime;
	section.Value = MakeKey(frameTime, degrees);
	AddSection(FOVTrack.FloatSections, section);
}

// Interpolation

static float ToSeconds(FFrameTime frameTime)
{
	return float(FQPSequence::FrameRate.AsSeconds(frameTime));
}

/** Calls `blend` with the keyframe sections around `time` and the factor between them, from 0 to 1. Returns false if there are none. */
template <typename Section, typename Function>
static bool FindSections(const TArray<Section>& sections, float time, Function&& blend)
{
	if (sections.IsEmpty() || (sections.Num() > 1 && time < ToSeconds(sections[0].SectionFrameTime)))
	{
		return false;
	}
	int32 next = 1;
	while (next < sections.Num() && ToSeconds(sections[next].SectionFrameTime) <= time)
	{
		++next;
	}
	const Section& before = sections[next - 1];
	const Section& after = sections[FMath::Min(next, sections.Num() - 1)];
	const float start = ToSeconds(before.SectionFrameTime);
	const float length = ToSeconds(after.SectionFrameTime) - start;
	blend(before, after, length > 0.f ? (time - start) / length : 0.f);
	return true;
}

static FVector GetValue(const FQPSequenceVectorSection& section)
{
	return FVector(section.X.Value, section.Y.Value, section.Z.Value);
}

TOptional<FVector> FQPSequence::FindLocation(float time) const
{
	TOptional<FVector> location;
	FindSections(LocationTrack.VectorSections, time,
		[&location](const FQPSequenceVectorSection& before, const FQPSequenceVectorSection& after, float share)
		{ location = FMath::Lerp(GetValue(before), GetValue(after), double(share)); });
	return location;
}

TOptional<FRotator> FQPSequence::FindRotation(float time) const
{
	TOptional<FRotator> rotation;
	FindSections(RotationTrack.VectorSections, time,
		[&rotation](const FQPSequenceVectorSection& before, const FQPSequenceVectorSection& after, float share)
		{
			// Interpolates along the shorter way around.
			const auto blend = [share](const FQPSequenceFloatKeyFrame& a, const FQPSequenceFloatKeyFrame& b)
			{ return a.Value + share * FRotator::NormalizeAxis(double(b.Value) - a.Value); };
			rotation = FRotator(blend(before.Y, after.Y), blend(before.Z, after.Z), blend(before.X, after.X));
		});
	return rotation;
}

TOptional<float> FQPSequence::FindFOV(float time) const
{
	TOptional<float> degrees;
	FindSections(FOVTrack.FloatSections, time,
		[&degrees](const FQPSequenceFloatSection& before, const FQPSequenceFloatSection& after, float share)
		{ degrees = FMath::Lerp(before.Value.Value, after.Value.Value, share); });
	return degrees;
}

void FQPSequence::ApplyFrame(APlayerController* player, float time) const
{
	APawn* const body = player->GetPawn();
	if (const TOptional<FVector> location = FindLocation(time); location && body)
	{
		body->SetActorLocation(*location);
		if (UPawnMovementComponent* const movement = body->GetMovementComponent())
		{
			// Resets the falling speed. It would otherwise grow during the playback, and the pawn would take damage when it lands.
			movement->StopMovementImmediately();
		}
	}
	if (const TOptional<FRotator> rotation = FindRotation(time))
	{
		player->SetControlRotation(*rotation);
	}
	if (const TOptional<float> degrees = FindFOV(time); degrees && player->PlayerCameraManager)
	{
		player->PlayerCameraManager->SetFOV(*degrees);
	}
}

// Playback of the camera path

static void SetFlying(APlayerController* player, bool isFlying)
{
	player->SetCinematicMode(isFlying, true, false, true, true);
}

void FQPSequence::StartPlayback(APawn* pawn)
{
	StopPlayback();
	mTime = mEndTime = 0.f;
	Pawn = pawn;
	PlayerController = pawn ? Cast<APlayerController>(pawn->GetController()) : nullptr;
	const bool isEmpty =
		LocationTrack.VectorSections.IsEmpty() && RotationTrack.VectorSections.IsEmpty() && FOVTrack.FloatSections.IsEmpty();
	if (isEmpty || !PlayerController)
	{
		return;
	}
	mEndTime = ToSeconds(SequenceEnd);
	if (FMath::IsNearlyZero(mEndTime))
	{
		return;
	}
	mIsPlaying = true;
	SetFlying(PlayerController, true);
	TickPlayback(0.f);
}

float FQPSequence::TickPlayback(float deltaSeconds)
{
	if (!mIsPlaying)
	{
		return mTime;
	}
	if (!IsValid(Pawn.Get()) || !IsValid(PlayerController.Get()) || PlayerController->GetPawn() != Pawn)
	{
		// The player has died or controls another pawn.
		StopPlayback();
		return mTime;
	}
	mTime = FMath::Min(mTime + deltaSeconds, mEndTime);
	ApplyFrame(PlayerController, mTime);
	if (mTime >= mEndTime)
	{
		StopPlayback();
	}
	return mTime;
}

void FQPSequence::StopPlayback()
{
	if (!Exchange(mIsPlaying, false))
	{
		return;
	}
	if (IsValid(PlayerController.Get()))
	{
		SetFlying(PlayerController, false);
	}
	if (IsValid(Pawn.Get()) && Pawn->GetController() != PlayerController)
	{
		// SetCinematicMode does not show this pawn again, because the player no longer controls it.
		Pawn->SetActorHiddenInGame(false);
	}
}

void FQPSequence::GetDebugInfo(TArray<FString>& out_debugStrings) const
{
	out_debugStrings.Add(FString::Printf(TEXT("SequenceStart: %d\n"), SequenceStart.GetFrame().Value));
	out_debugStrings.Add(FString::Printf(TEXT("SequenceEnd: %d\n"), SequenceEnd.GetFrame().Value));
}
