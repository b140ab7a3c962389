#include "LevelSequencePlayer.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "LevelSequenceActor.h"

ULevelSequencePlayer* ULevelSequencePlayer::CreateLevelSequencePlayer(
	UObject* worldContext, ULevelSequence* sequence, FMovieSceneSequencePlaybackSettings settings, ALevelSequenceActor*& outActor)
{
	UWorld* const world =
		sequence ? GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull) : nullptr;
	outActor = world ? world->SpawnActor<ALevelSequenceActor>() : nullptr;
	if (!outActor)
	{
		return nullptr;
	}
	ULevelSequencePlayer* const player = outActor->GetSequencePlayer();
	outActor->SetSequence(sequence);
	player->PlaybackSettings = settings;
	player->Position = FMath::Clamp(settings.StartTime, 0.f, sequence->Duration);
	if (settings.bAutoPlay)
	{
		player->Play();
	}
	return player;
}

ALevelSequenceActor* ULevelSequencePlayer::GetSequenceActor() const
{
	return GetTypedOuter<ALevelSequenceActor>();
}

// Play, Pause, Stop and SetPlaybackPosition increment Turn. This tells MoveTo that a cue has called one of them.

void ULevelSequencePlayer::Play()
{
	++Turn;
	if (!bPlaying && GetSequenceActor()->GetSequence())
	{
		bPlaying = true;
		LoopsLeft = PlaybackSettings.LoopCount;
		if (Position >= GetSequenceActor()->GetSequence()->Duration)
		{
			Position = 0.f;
		}
		OnPlay.Broadcast();
	}
}

void ULevelSequencePlayer::Pause()
{
	++Turn;
	bPlaying = false;
}

void ULevelSequencePlayer::Stop()
{
	++Turn;
	Position = 0.f;
	if (bPlaying)
	{
		bPlaying = false;
		OnStop.Broadcast();
	}
}

void ULevelSequencePlayer::SetPlaybackPosition(FMovieSceneSequencePlaybackParams params)
{
	++Turn;
	if (const ULevelSequence* const sequence = GetSequenceActor()->GetSequence())
	{
		const float target = FMath::Clamp(params.Time, 0.f, sequence->Duration);
		if (params.UpdateMethod == EUpdatePositionMethod::Play && target > Position)
		{
			MoveTo(target);
		}
		else
		{
			Position = target;
		}
	}
}

FQualifiedFrameTime ULevelSequencePlayer::GetCurrentTime() const
{
	const ULevelSequence* const sequence = GetSequenceActor()->GetSequence();
	const FFrameRate rate = sequence ? sequence->GetDisplayRate() : FFrameRate();
	return {rate.AsFrameTime(Position), rate};
}

FQualifiedFrameTime ULevelSequencePlayer::GetDuration() const
{
	const ULevelSequence* const sequence = GetSequenceActor()->GetSequence();
	const FFrameRate rate = sequence ? sequence->GetDisplayRate() : FFrameRate();
	return {rate.AsFrameTime(sequence ? sequence->Duration : 0.f), rate};
}

void ULevelSequencePlayer::Update(float deltaSeconds)
{
	const ULevelSequence* const sequence = GetSequenceActor()->GetSequence();
	float left = deltaSeconds * FMath::Max(PlaybackSettings.PlayRate, 0.f);
	while (bPlaying && sequence)
	{
		const float target = Position + left;
		if (!MoveTo(FMath::Min(target, sequence->Duration)) || target < sequence->Duration)
		{
			return;
		}
		if (LoopsLeft == 0 || sequence->Duration <= 0.f)
		{
			bPlaying = false;
			OnFinished.Broadcast();
			return;
		}
		LoopsLeft = LoopsLeft > 0 ? LoopsLeft - 1 : LoopsLeft;
		left = target - sequence->Duration;
		Position = 0.f;
	}
}

bool ULevelSequencePlayer::MoveTo(float seconds)
{
	const ALevelSequenceActor* const owner = GetSequenceActor();
	const float end = owner->GetSequence()->Duration;
	TArray<FLevelSequenceCue> cues = owner->GetSequence()->Cues.FilterByPredicate([&](const FLevelSequenceCue& cue)
		{ return cue.Time >= Position && (cue.Time < seconds || (cue.Time == seconds && seconds == end)); });
	cues.StableSort([](const FLevelSequenceCue& a, const FLevelSequenceCue& b) { return a.Time < b.Time; });
	Position = seconds;
	const int32 turn = Turn;
	for (const FLevelSequenceCue& cue : cues)
	{
		for (AActor* const actor : owner->GetBoundActors(cue.Binding))
		{
			UFunction* const function = actor->FindFunction(cue.Function);
			if (function && function->NumParms == 0)
			{
				actor->ProcessEvent(function, nullptr);
			}
			if (turn != Turn || !IsValid(this))
			{
				return false;
			}
		}
	}
	return true;
}

ALevelSequenceActor::ALevelSequenceActor(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	SequencePlayer = CreateDefaultSubobject<ULevelSequencePlayer>(TEXT("AnimationPlayer"));
}

void ALevelSequenceActor::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	SequencePlayer->Update(deltaSeconds);
}

void ALevelSequenceActor::SetBindingByTag(FName binding, const TArray<AActor*>& actors, bool)
{
	TArray<TWeakObjectPtr<AActor>>& bound = Bindings.FindOrAdd(binding);
	bound.Reset();
	for (AActor* const actor : actors)
	{
		bound.Add(actor);
	}
}

TArray<AActor*> ALevelSequenceActor::GetBoundActors(FName binding) const
{
	TArray<AActor*> actors;
	if (const TArray<TWeakObjectPtr<AActor>>* const bound = Bindings.Find(binding))
	{
		for (const TWeakObjectPtr<AActor>& actor : *bound)
		{
			if (actor.IsValid())
			{
				actors.Add(actor.Get());
			}
		}
	}
	return actors;
}
