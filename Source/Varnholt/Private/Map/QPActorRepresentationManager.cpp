#include "Map/QPActorRepresentationManager.h"

#include "Framework/QPGameState.h"
#include "GameFramework/Pawn.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPActorRepresentation.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<float> MovingUpdateInterval(TEXT("net.RepresentationManager.MovingUpdateInterval"), 1.f,
	TEXT("How frequently (in seconds) should the representations that are moving be updated and sent to the clients"));
static TAutoConsoleVariable<float> NetFrequency(TEXT("net.RepresentationManager.NetFrequency"), 30.f,
	TEXT("How many times per second should representations be updated for the clients. Larger values result in faster "
		 "representation updates."));

AQPActorRepresentationManager::AQPActorRepresentationManager()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPActorRepresentationManager::BeginPlay()
{
	Super::BeginPlay();
	NetUpdateFrequency = NetFrequency.GetValueOnGameThread();
}

void AQPActorRepresentationManager::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	// Updates only some of the representations in each frame, so that each of them is updated once per MovingUpdateInterval.
	const TArray<TObjectPtr<UQPActorRepresentation>>& marks = mReplicatedRepresentations.Representations;
	const float interval = FMath::Max(MovingUpdateInterval.GetValueOnGameThread(), deltaSeconds);
	mNumToFollow = FMath::Min(mNumToFollow + float(marks.Num()) * deltaSeconds / interval, float(marks.Num()));
	for (; mNumToFollow >= 1.f; --mNumToFollow)
	{
		mFollowedIndex = (mFollowedIndex + 1) % marks.Num();
		UQPActorRepresentation* const mark = marks[mFollowedIndex];
		if (!mark || mark->IsActorStatic() || !mark->FollowActor())
		{
			continue;
		}
		// The server sends the location, unless the actor itself exists on all clients (bAlwaysRelevant).
		const AActor* const actor = mark->GetRealActor();
		if (HasAuthority() && !(actor && actor->bAlwaysRelevant))
		{
			mReplicatedRepresentations.MarkMoved(*mark);
			TellClients();
		}
		mOnActorRepresentationUpdated.Broadcast(mark);
	}
}

AQPActorRepresentationManager* AQPActorRepresentationManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetActorRepresentationManager() : nullptr;
}

UQPActorRepresentation* AQPActorRepresentationManager::CreateAndAddNewRepresentation(
	AActor* realActor, bool isLocal, TSubclassOf<UQPActorRepresentation> representationClass)
{
	check(realActor && realActor->GetClass()->ImplementsInterface(UQPActorRepresentationInterface::StaticClass()));
	if (FindActorRepresentation(realActor))
	{
		return nullptr;
	}
	UClass* const type = representationClass ? representationClass.Get() : UQPActorRepresentation::StaticClass();
	const FString name = FString::Printf(TEXT("%s_Representation"), *realActor->GetName());
	UQPActorRepresentation* const representation = NewObject<UQPActorRepresentation>(this, type, FName(*name));
	representation->SetupActorRepresentation(realActor, isLocal);
	AddRepresentation(representation);
	return representation;
}

UQPActorRepresentation* AQPActorRepresentationManager::CreateNewRepresentationNoActor(const FVector& location,
	UTexture2D* texture, const FLinearColor& color, float lifeSpan, bool showInCompass, bool showOnMap, ERepresentationType type,
	TSubclassOf<UQPActorRepresentation> representationClass)
{
	UClass* const markClass = representationClass ? representationClass.Get() : UQPActorRepresentation::StaticClass();
	UQPActorRepresentation* const representation = NewObject<UQPActorRepresentation>(this, markClass);
	representation->SetupWithoutActor(location, texture, color, showInCompass, showOnMap, type);
	if (lifeSpan > 0.f)
	{
		FTimerHandle end;
		GetWorldTimerManager().SetTimer(end,
			FTimerDelegate::CreateWeakLambda(representation, [this, representation] { RemoveRepresentation(representation); }),
			lifeSpan, false);
	}
	return representation;
}

bool AQPActorRepresentationManager::IsReplicated(const UQPActorRepresentation& representation) const
{
	return HasAuthority() && !representation.IsLocal();
}

void AQPActorRepresentationManager::TellClients()
{
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPActorRepresentationManager, mReplicatedRepresentations, this);
}

void AQPActorRepresentationManager::AddRepresentation(UQPActorRepresentation* representation)
{
	check(representation);
	if (IsReplicated(*representation))
	{
		mReplicatedRepresentations.Add(*representation);
		TellClients();
	}
	else
	{
		mLocalRepresentations.Add(representation);
	}
	mOnActorRepresentationAdded.Broadcast(representation);
}

void AQPActorRepresentationManager::RemoveRepresentation(UQPActorRepresentation* representation)
{
	check(representation);
	if (IsReplicated(*representation))
	{
		if (!mReplicatedRepresentations.Remove(*representation))
		{
			return;
		}
		TellClients();
	}
	else if (mLocalRepresentations.RemoveSwap(representation) == 0)
	{
		return;
	}
	mOnActorRepresentationRemoved.Broadcast(representation);
}

void AQPActorRepresentationManager::UpdateRepresentation(UQPActorRepresentation* representation)
{
	check(representation);
	representation->UpdateRepresentation();
	if (IsReplicated(*representation))
	{
		mReplicatedRepresentations.MarkUpdated(*representation);
		TellClients();
	}
	mOnActorRepresentationUpdated.Broadcast(representation);
}

bool AQPActorRepresentationManager::RemoveRepresentationOfActor(AActor* realActor)
{
	UQPActorRepresentation* const representation = FindActorRepresentation(realActor);
	if (representation)
	{
		RemoveRepresentation(representation);
	}
	return representation != nullptr;
}

bool AQPActorRepresentationManager::UpdateRepresentationOfActor(AActor* realActor)
{
	UQPActorRepresentation* const representation = FindActorRepresentation(realActor);
	if (representation)
	{
		UpdateRepresentation(representation);
	}
	return representation != nullptr;
}

UQPActorRepresentation* AQPActorRepresentationManager::FindActorRepresentation(const AActor* actor) const
{
	for (const auto* const list : {&mReplicatedRepresentations.Representations, &mLocalRepresentations})
	{
		for (UQPActorRepresentation* const representation : *list)
		{
			if (representation && actor && representation->GetRealActor() == actor)
			{
				return representation;
			}
		}
	}
	return nullptr;
}

void AQPActorRepresentationManager::DumpActorRepresentations() const
{
	const TArray<TObjectPtr<UQPActorRepresentation>>& representations = mReplicatedRepresentations.Representations;
	UE_LOG(LogGame, Log, TEXT("Num Replicated Representations: %i"), representations.Num());
	for (int32 index = 0; index < representations.Num(); ++index)
	{
		UE_LOG(LogGame, Log, TEXT("[ %i ] %s"), index, *GetFullNameSafe(representations[index]));
	}
}

void AQPActorRepresentationManager::GetAllActorRepresentations(TArray<UQPActorRepresentation*>& out_allRepresentations) const
{
	for (const auto* const list : {&mReplicatedRepresentations.Representations, &mLocalRepresentations})
	{
		for (UQPActorRepresentation* const representation : *list)
		{
			if (representation)
			{
				out_allRepresentations.Add(representation);
			}
		}
	}
}

bool AQPActorRepresentationManager::GetCompassRepresentationTypeFilter(const APawn* pawn, ERepresentationType type) const
{
	const AQPPlayerState* const player = pawn ? pawn->GetPlayerState<AQPPlayerState>() : nullptr;
	return !player || !player->GetFilteredOutCompassTypes().Contains(type);
}

void AQPActorRepresentationManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(
		AQPActorRepresentationManager, mReplicatedRepresentations, (FDoRepLifetimeParams{.bIsPushBased = true}));
}
