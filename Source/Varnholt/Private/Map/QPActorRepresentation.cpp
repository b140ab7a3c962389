#include "Map/QPActorRepresentation.h"

#include "Engine/NetSerialization.h"
#include "Engine/PackageMapClient.h"
#include "Engine/Texture2D.h"
#include "Map/QPActorRepresentationManager.h"
#include "Materials/MaterialInstanceDynamic.h"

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
	IQPActorRepresentationInterface* const actor = Cast<IQPActorRepresentationInterface>(GetRealActor());
	if (!actor)
	{
		return;
	}
	mIsStatic = actor->IsActorStatic();
	mActorLocation = actor->GetRealActorLocation();
	mActorRotation = actor->GetRealActorRotation();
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

bool UQPActorRepresentation::FollowActor()
{
	// Ignores movements of up to 1 cm and 1 degree, because physics can shake an actor that stands still.
	constexpr double Tremor = 1;
	const FVector location = GetActorLocation();
	const FRotator rotation = GetActorRotation();
	if (location.Equals(mActorLocation, Tremor) && rotation.Equals(mActorRotation, Tremor))
	{
		return false;
	}
	mActorLocation = location;
	mActorRotation = rotation;
	return true;
}

AActor* UQPActorRepresentation::GetRealActor() const
{
	UPackageMapClient* const map = mServerMap.Get();
	return map ? Cast<AActor>(map->GetObjectFromNetGUID(mRealActorID)) : IsValid(mRealActor.Get()) ? mRealActor.Get() : nullptr;
}

FVector UQPActorRepresentation::GetActorLocation() const
{
	IQPActorRepresentationInterface* const actor = mIsStatic ? nullptr : Cast<IQPActorRepresentationInterface>(GetRealActor());
	return actor ? actor->GetRealActorLocation() : mActorLocation;
}

FRotator UQPActorRepresentation::GetActorRotation() const
{
	IQPActorRepresentationInterface* const actor = mIsStatic ? nullptr : Cast<IQPActorRepresentationInterface>(GetRealActor());
	return actor ? actor->GetRealActorRotation() : mActorRotation;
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

void UQPActorRepresentation::SetupFromServer(const FGuid& id, UPackageMapClient* map, FNetworkGUID realActor)
{
	mRepresentationID = id;
	mServerMap = map;
	mRealActorID = realActor;
}

void UQPActorRepresentation::SerializePlace(FArchive& archive)
{
	// Sends the location in steps of 10 cm, and only the yaw. The data has to be small, because many representations move.
	constexpr double Unit = 10;
	FVector_NetQuantize location(mActorLocation / Unit);
	uint8 heading = uint8(FMath::RoundToInt(FRotator::ClampAxis(mActorRotation.Yaw) / 360 * 256) % 256);
	bool isSound = true;
	location.NetSerialize(archive, nullptr, isSound);
	archive << heading;
	if (archive.IsLoading())
	{
		mActorLocation = location * Unit;
		mActorRotation = FRotator(0, heading * 360. / 256, 0);
	}
}

void UQPActorRepresentation::SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info)
{
	SerializePlace(archive);
	for (bool* const flag : {&mIsStatic, &mIsHidden, &mShouldShowInCompass, &mShouldShowOnMap})
	{
		archive.SerializeBits(flag, 1);
	}
	archive << mRepresentationText << mRepresentationTexture << mRepresentationCompassMaterial << mRepresentationColor
			<< mRepresentationType << mCompassViewDistance << mFogOfWarRevealType << mFogOfWarRevealRadius;
}
