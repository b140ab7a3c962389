#include "Decor/QPBuildableDoor.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPSignificantNetworkRCO.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Decor/QPTriggerBoxTemplate.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Pawn.h"
#include "Net/Replication.h"
#include "TimerManager.h"

// Indices of the custom values that the door's material reads
static constexpr int32 OpenPercentageValue = CustomizationValue::Extra + 1;
static constexpr int32 LockLightValue = CustomizationValue::Extra + 2;

AQPBuildableDoor::AQPBuildableDoor(const FObjectInitializer& initializer) : Super(initializer)
{
	mManagedByLightweightBuildableSubsystem = false;
}

void AQPBuildableDoor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableDoor, mDoorState);
	DOREPLIFETIME(AQPBuildableDoor, mDoorConfiguration);
}

void AQPBuildableDoor::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	Settle();
}

void AQPBuildableDoor::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void AQPBuildableDoor::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (mDoorConfiguration > EDoorConfiguration::DC_Open)
	{
		mDoorConfiguration = EDoorConfiguration::DC_Auto;
	}
	Settle();
}

void AQPBuildableDoor::TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe)
{
	Super::TakePlaceOf(old, recipe);
	const AQPBuildableDoor* const other = Cast<AQPBuildableDoor>(&old);
	if (other && (mCanBeLocked || other->mDoorConfiguration != EDoorConfiguration::DC_Closed))
	{
		mDoorConfiguration = other->mDoorConfiguration;
	}
}

void AQPBuildableDoor::Settle()
{
	if (HasAuthority())
	{
		// Does not check whether somebody stands in the door, because the trigger box detects this afterwards.
		mDoorState = mDoorConfiguration == EDoorConfiguration::DC_Open ? EDoorState::DS_Open : EDoorState::DS_Closed;
	}
	ShowPercentage(mDoorState == EDoorState::DS_Open || mDoorState == EDoorState::DS_Opening ? 100.f : 0.f);
	SetDoorLightFeedbackState();
	UpdateCollision();
}

// Players nearby

void AQPBuildableDoor::GainedSignificance_Implementation()
{
	UQPSignificantNetworkRCO::SetDecorationsNear(this, true);
}

void AQPBuildableDoor::LostSignificance_Implementation()
{
	UQPSignificantNetworkRCO::SetDecorationsNear(this, false);
}

void AQPBuildableDoor::ConfigureDynamicDecoratorComponent(USceneComponent* component)
{
	Super::ConfigureDynamicDecoratorComponent(component);
	if (UQPTriggerBoxTemplate* const trigger = Cast<UQPTriggerBoxTemplate>(component))
	{
		trigger->SetCollisionResponseToAllChannels(ECR_Ignore);
		trigger->SetCollisionResponseToChannel(ECC_Pawn, ECR_Overlap);
		trigger->SetCollisionResponseToChannel(ECC_Vehicle, ECR_Overlap);
		trigger->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPBuildableDoor::OnOverlapBegin);
		trigger->OnComponentEndOverlap.AddUniqueDynamic(this, &AQPBuildableDoor::OnEndOverlap);
		trigger->UpdateOverlaps();
		// The trigger already overlaps with players who stood there when it was created, so it does not report them.
		TArray<AActor*> pawns;
		trigger->GetOverlappingActors(pawns, APawn::StaticClass());
		for (AActor* const pawn : pawns)
		{
			OnOverlapBegin(trigger, pawn, nullptr, INDEX_NONE, false, FHitResult());
		}
	}
}

void AQPBuildableDoor::OnOverlapBegin(UPrimitiveComponent* OverlappedComp, AActor* OtherActor, UPrimitiveComponent* OtherComp,
	int32 OtherBodyIndex, bool bFromSweep, const FHitResult& SweepResult)
{
	if (!OtherActor || !OtherActor->IsA<APawn>())
	{
		return;
	}
	mActiveOverlaps.AddUnique(OtherActor);
	if (HasAuthority() && mDoorConfiguration == EDoorConfiguration::DC_Auto && mDoorState != EDoorState::DS_Opening)
	{
		SetDoorState(EDoorState::DS_Opening);
	}
}

void AQPBuildableDoor::OnEndOverlap(
	UPrimitiveComponent* OverlappedComp, AActor* OtherActor, UPrimitiveComponent* OtherComp, int32 OtherBodyIndex)
{
	if (!OtherActor || !OtherActor->IsA<APawn>())
	{
		return;
	}
	mActiveOverlaps.Remove(OtherActor);
	if (HasAuthority() && CanClose() && mDoorConfiguration == EDoorConfiguration::DC_Auto && mDoorState != EDoorState::DS_Closing)
	{
		SetDoorState(EDoorState::DS_Closing);
	}
}

// Door configuration, which players change by using the door

void AQPBuildableDoor::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	Super::OnUse_Implementation(byCharacter, state);
	if (!HasAuthority())
	{
		return;
	}
	switch (mDoorConfiguration)
	{
	case EDoorConfiguration::DC_Auto:
		mDoorConfiguration = mCanBeLocked ? EDoorConfiguration::DC_Closed : EDoorConfiguration::DC_Open;
		break;
	case EDoorConfiguration::DC_Closed:
		mDoorConfiguration = EDoorConfiguration::DC_Open;
		break;
	case EDoorConfiguration::DC_Open:
		mDoorConfiguration = EDoorConfiguration::DC_Auto;
		break;
	}
	OnRep_DoorConfiguration();
	MarkChanged(mDoorConfiguration);
}

void AQPBuildableDoor::OnRep_DoorConfiguration()
{
	const bool isOpen = mDoorState == EDoorState::DS_Open || mDoorState == EDoorState::DS_Opening;
	if (HasAuthority() && mDoorConfiguration == EDoorConfiguration::DC_Closed && mCanBeLocked && isOpen)
	{
		SetDoorState(EDoorState::DS_Closing);
	}
	else if (HasAuthority() && mDoorConfiguration == EDoorConfiguration::DC_Open && !isOpen)
	{
		SetDoorState(EDoorState::DS_Opening);
	}
	OnDoorConfigurationChanged(mDoorConfiguration);
	SetDoorLightFeedbackState();
}

// Movement

void AQPBuildableDoor::SetDoorState(EDoorState state)
{
	mDoorState = state;
	OnRep_DoorState();
	MarkChanged(mDoorState);
}

void AQPBuildableDoor::OnRep_DoorState()
{
	switch (mDoorState)
	{
	case EDoorState::DS_Closed:
	case EDoorState::DS_Open:
		FinishedMoving(mDoorState == EDoorState::DS_Closed);
		break;
	case EDoorState::DS_Closing:
	case EDoorState::DS_Opening:
		StartMoving(mDoorState == EDoorState::DS_Opening);
		break;
	}
	UpdateCollision();
}

void AQPBuildableDoor::StartMoving(bool opens)
{
	constexpr float ShortestStep = 0.01f;
	FTimerManager& timers = GetWorldTimerManager();
	const bool wasMoving = timers.IsTimerActive(mMoveTimerHandle);
	const EDoorState rest = opens ? EDoorState::DS_Closed : EDoorState::DS_Open;
	const EDoorState otherWay = opens ? EDoorState::DS_Closing : EDoorState::DS_Opening;
	OnMovementStateChanged(wasMoving ? otherWay : rest, opens ? EDoorState::DS_Opening : EDoorState::DS_Closing, mOpenPercentage);
	if (!wasMoving)
	{
		opens ? OnBeginOpening() : OnBeginClosing();
	}
	mIsMovingOpen = opens;
	timers.SetTimer(mMoveTimerHandle, FTimerDelegate::CreateUObject(this, &AQPBuildableDoor::Update),
		FMath::Max(mAnimationRate, ShortestStep), true);
}

void AQPBuildableDoor::FinishedMoving(bool closed)
{
	// Shows the final position immediately if this computer has not played the movement, for example after joining.
	if (!GetWorldTimerManager().IsTimerActive(mMoveTimerHandle))
	{
		ShowPercentage(closed ? 0.f : 100.f);
	}
	OnMovementStateChanged(closed ? EDoorState::DS_Closing : EDoorState::DS_Opening,
		closed ? EDoorState::DS_Closed : EDoorState::DS_Open, mOpenPercentage);
}

void AQPBuildableDoor::Update()
{
	const float step = mMovementRate * GetWorldTimerManager().GetTimerRate(mMoveTimerHandle);
	ShowPercentage(FMath::Clamp(mOpenPercentage + (mIsMovingOpen ? step : -step), 0.f, 100.f));
	if (mOpenPercentage != (mIsMovingOpen ? 100.f : 0.f))
	{
		return;
	}
	GetWorldTimerManager().ClearTimer(mMoveTimerHandle);
	if (HasAuthority())
	{
		SetDoorState(mIsMovingOpen ? EDoorState::DS_Open : EDoorState::DS_Closed);
	}
	mIsMovingOpen ? OnFinishedOpening() : OnFinishedClosing();
}

// Appearance

void AQPBuildableDoor::ShowPercentage(float percentage)
{
	mOpenPercentage = percentage;
	const double eased = FMath::Ease(0., 1., percentage * 0.01, EasingFunction, BlendExp, Steps);
	SetMaterialValue(OpenPercentageValue, float(FMath::TruncToInt(eased * 100)));
}

void AQPBuildableDoor::SetDoorLightFeedbackState()
{
	SetMaterialValue(LockLightValue, mDoorConfiguration == EDoorConfiguration::DC_Closed ? 0.f : 1.f);
}

void AQPBuildableDoor::SetMaterialValue(int32 index, float value)
{
	FFactoryCustomizationData& look = GetCustomizationData_Native();
	const int32 extra = index - CustomizationValue::Extra;
	look.ExtraData.SetNumZeroed(FMath::Max(look.ExtraData.Num(), extra + 1));
	look.ExtraData[extra] = value;
	look.Data.SetNumZeroed(FMath::Max(look.Data.Num(), index + 1));
	look.Data[index] = value;
	mMeshComponentProxy->SetCustomizationData(look);
	mMeshComponentProxy->SetCustomPrimitiveDataFloat(index, value);
}

void AQPBuildableDoor::UpdateCollision()
{
	const bool isClosed = mDoorState == EDoorState::DS_Closed;
	if (mCanBeLocked)
	{
		// Players can walk through the open door. They must still be able to aim at it, to close or dismantle it.
		mMeshComponentProxy->SetCollisionProfileName(isClosed ? TEXT("BuildingMesh") : TEXT("OpenDoor"));
	}
	else
	{
		mMeshComponentProxy->SetCollisionEnabled(isClosed ? ECollisionEnabled::QueryAndPhysics : ECollisionEnabled::QueryOnly);
	}
}
