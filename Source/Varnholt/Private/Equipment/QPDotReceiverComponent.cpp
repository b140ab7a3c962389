#include "Equipment/QPDotReceiverComponent.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Equipment/QPDamageOverTime.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPDotComponent.h"
#include "Framework/QPGameplayEvents.h"
#include "GameFramework/PlayerController.h"
#include "SignalrySubsystem.h"

UQPDotReceiverComponent::UQPDotReceiverComponent()
{
	PrimaryComponentTick.bCanEverTick = true;
	PrimaryComponentTick.bStartWithTickEnabled = false;
}

void UQPDotReceiverComponent::BeginPlay()
{
	Super::BeginPlay();
	// Adds the harmful areas that already overlap the owner.
	TArray<UPrimitiveComponent*> shapes;
	if (const UPrimitiveComponent* const body = Cast<UPrimitiveComponent>(GetOwner()->GetRootComponent()))
	{
		body->GetOverlappingComponents(shapes);
	}
	for (const UPrimitiveComponent* const shape : shapes)
	{
		for (USceneComponent* const part : shape->GetAttachChildren())
		{
			const UQPDotComponent* const dot = Cast<UQPDotComponent>(part);
			if (dot && dot->IsActive())
			{
				AddSource(dot->GetDotClass(), dot->GetOwner());
			}
		}
	}
}

void UQPDotReceiverComponent::AddSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source)
{
	if (!dotClass || !GetOwner()->HasAuthority() || !dotClass.GetDefaultObject()->Concerns(GetOwner()))
	{
		return;
	}
	FActiveDOT* dot = mActiveDOTs.FindByPredicate([&](const FActiveDOT& known) { return known.DotClass == dotClass; });
	const bool isNew = !dot;
	if (isNew)
	{
		dot = &mActiveDOTs.AddDefaulted_GetRef();
		dot->DotClass = dotClass;
	}
	dot->SourceActors.AddUnique(source);
	UpdateIsInGas();
	SetComponentTickEnabled(true);

	const APawn* const body = GetOwner<APawn>();
	APlayerController* const player = body ? body->GetController<APlayerController>() : nullptr;
	if (isNew && player && dotClass.GetDefaultObject()->IsRelevantToPeakGameplayAchievement())
	{
		// Called last, because a listener may move the player out of the area, which changes mActiveDOTs.
		USignalrySubsystem::Tell(player->GetGameInstance(), QPGameplayEvents::TopOfTheWorldEntered, {player});
	}
}

void UQPDotReceiverComponent::RemoveSource(TSubclassOf<UQPDamageOverTime> dotClass, AActor* source)
{
	for (FActiveDOT& dot : mActiveDOTs)
	{
		if (dot.DotClass == dotClass)
		{
			dot.SourceActors.Remove(source);
		}
	}
	UpdateIsInGas();
}

void UQPDotReceiverComponent::ClearAllDOTs()
{
	mActiveDOTs.Reset();
	UpdateIsInGas();
}

void UQPDotReceiverComponent::UpdateIsInGas() const
{
	if (AQPCharacterBase* const character = GetOwner<AQPCharacterBase>())
	{
		character->SetIsInGasCloud(mActiveDOTs.ContainsByPredicate(
			[](const FActiveDOT& dot) { return !dot.SourceActors.IsEmpty() && dot.DotClass.GetDefaultObject()->IsGas(); }));
	}
}

bool UQPDotReceiverComponent::CanSuffer() const
{
	const AQPCharacterBase* const character = GetOwner<AQPCharacterBase>();
	const bool isAway = character && character->IsA<AQPCharacterPlayer>() && !character->IsPossessed();
	return !isAway && (!character || character->IsAliveAndWell());
}

void UQPDotReceiverComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	TArray<FActiveDOT, TInlineAllocator<4>> due;
	for (int32 index = mActiveDOTs.Num() - 1; index >= 0; --index)
	{
		FActiveDOT& dot = mActiveDOTs[index];
		dot.SourceActors.RemoveAll([](const AActor* source) { return !IsValid(source); });
		dot.Timer -= deltaTime;
		if (dot.Timer > 0.f)
		{
			continue;
		}
		if (dot.SourceActors.IsEmpty())
		{
			mActiveDOTs.RemoveAt(index);
		}
		else if (CanSuffer())
		{
			dot.Timer = FMath::Max(dot.Timer + dot.DotClass.GetDefaultObject()->GetDamageInterval(), 0.f);
			due.Add(dot);
		}
		else
		{
			dot.Timer = 0.f;
		}
	}
	UpdateIsInGas();
	SetComponentTickEnabled(!mActiveDOTs.IsEmpty());
	// Applies the damage after the loop, because deadly damage may remove the owner from all areas, which changes mActiveDOTs.
	for (const FActiveDOT& dot : due)
	{
		Wound(dot);
	}
}

void UQPDotReceiverComponent::Wound(const FActiveDOT& dot) const
{
	AActor* const owner = GetOwner();
	const FHitResult hit(owner, nullptr, owner->GetActorLocation(), -owner->GetActorUpVector());
	for (const UQPDamageType* const type : dot.DotClass.GetDefaultObject()->GetDamageTypes())
	{
		if (type)
		{
			type->ProcessDamage(hit, nullptr, dot.SourceActors[0], type->mDamageAmount, {});
		}
	}
}
