#include "Map/QPActorRepresentation.h"

#include "Engine/Texture2D.h"
#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationManager.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Net/Replication.h"

void UQPActorRepresentation::SetupActorRepresentation(AActor* realActor, bool isLocal)
{
	mRealActor = realActor;
	mIsLocal = isLocal;
	mRepresentationID = FGuid::NewGuid();
	UpdateRepresentation();
}

void UQPActorRepresentation::SetupWithoutActor(const FVector& location, UTexture2D* texture, const FLinearColor& color,
	bool showInCompass, bool showOnMap, ERepresentationType type)
{
	mIsLocal = true;
	mRepresentationID = FGuid::NewGuid();
	mActorLocation = location;
	mRepresentationTexture = texture;
	mRepresentationColor = color;
	mRepresentationType = type;
	mShouldShowInCompass = showInCompass;
	mShouldShowOnMap = showOnMap;
	mCompassViewDistance = ECompassViewDistance::CVD_Always;
}

void UQPActorRepresentation::UpdateRepresentation()
{
	IQPActorRepresentationInterface* const actor = Cast<IQPActorRepresentationInterface>(mRealActor.Get());
	if (!actor)
	{
		return;
	}
	mIsStatic = actor->IsActorStatic();
	mActorLocation = actor->GetRealActorLocation();
	mRepresentationText = actor->GetActorRepresentationText();
	mRepresentationTexture = actor->GetActorRepresentationTexture();
	mRepresentationCompassMaterial = actor->GetActorRepresentationCompassMaterial();
	mRepresentationColor = actor->GetActorRepresentationColor();
	mRepresentationType = actor->GetActorRepresentationType();
	mCompassViewDistance = actor->GetActorCompassViewDistance();
	mShouldShowInCompass = actor->GetActorShouldShowInCompass();
	mShouldShowOnMap = actor->GetActorShouldShowOnMap();
	mFogOfWarRevealType = actor->GetActorFogOfWarRevealType();
	mFogOfWarRevealRadius = actor->GetActorFogOfWarRevealRadius();
}

FVector UQPActorRepresentation::GetActorLocation() const
{
	IQPActorRepresentationInterface* const actor =
		IsValid(mRealActor.Get()) ? Cast<IQPActorRepresentationInterface>(mRealActor.Get()) : nullptr;
	return actor ? actor->GetRealActorLocation() : mActorLocation;
}

void UQPActorRepresentation::UpdateRepresentationCompassMaterial(
	UMaterialInstanceDynamic* material, APlayerController* player) const
{
	material->SetTextureParameterValue(TEXT("Icon"), mRepresentationTexture);
	material->SetVectorParameterValue(TEXT("Color"), mRepresentationColor);
}

AQPActorRepresentationManager* UQPActorRepresentation::GetActorRepresentationManager() const
{
	return Cast<AQPActorRepresentationManager>(GetOuter());
}

void UQPActorRepresentation::OnRep_Changed()
{
	if (AQPActorRepresentationManager* const manager = GetActorRepresentationManager())
	{
		manager->mOnActorRepresentationUpdated.Broadcast(this);
	}
}

void UQPActorRepresentation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationID);
	DOREPLIFETIME(UQPActorRepresentation, mIsStatic);
	DOREPLIFETIME(UQPActorRepresentation, mIsHidden);
	DOREPLIFETIME(UQPActorRepresentation, mRealActor);
	DOREPLIFETIME(UQPActorRepresentation, mActorLocation);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationText);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationTexture);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationCompassMaterial);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationColor);
	DOREPLIFETIME(UQPActorRepresentation, mRepresentationType);
	DOREPLIFETIME(UQPActorRepresentation, mCompassViewDistance);
	DOREPLIFETIME(UQPActorRepresentation, mShouldShowInCompass);
	DOREPLIFETIME(UQPActorRepresentation, mShouldShowOnMap);
	DOREPLIFETIME(UQPActorRepresentation, mFogOfWarRevealType);
	DOREPLIFETIME(UQPActorRepresentation, mFogOfWarRevealRadius);
}
