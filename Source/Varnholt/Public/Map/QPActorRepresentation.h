#pragma once

#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Map/QPActorRepresentationReplicator.h"
#include "Misc/Guid.h"
#include "Misc/NetworkGuid.h"
#include "QPActorRepresentation.generated.h"

class APlayerController;
class AQPActorRepresentationManager;
class UMaterialInstanceDynamic;
class UPackageMapClient;

/**
 * One mark on map and compass.
 *
 * Made by the manager, which sends it to all players unless it is local. It knows all there is to show, since the actor itself may be
 * too far away for a client to have it.
 */
UCLASS()
class VARNHOLT_API UQPActorRepresentation : public UObject
{
	GENERATED_BODY()
public:
	/** Takes everything from the actor. */
	virtual void SetupActorRepresentation(AActor* realActor, bool isLocal);
	/** A place that stays as it is, known to this machine only. */
	void SetupWithoutActor(const FVector& location, UTexture2D* texture, const FLinearColor& color, bool showInCompass,
		bool showOnMap, ERepresentationType type);
	/** Reads again what the actor says of itself. */
	virtual void UpdateRepresentation();
	/** Reads again where the actor is. False if it has not moved. */
	bool FollowActor();
	/** Server: whether nobody is to see it, whatever the actor says. Clients hear of it with the next update. */
	void SetHidden(bool hidden) { mIsHidden = hidden; }

	/** The same on all machines. */
	UFUNCTION(BlueprintPure)
	FGuid GetRepresentationID() const { return mRepresentationID; }
	/** The actor never moves. */
	UFUNCTION(BlueprintPure)
	bool IsActorStatic() const { return mIsStatic; }
	UFUNCTION(BlueprintPure)
	bool IsHidden() const { return mIsHidden; }
	/** Null where the actor is not there. */
	UFUNCTION(BlueprintPure)
	AActor* GetRealActor() const;
	/** Where the actor is; if it is not here, where it was last. */
	UFUNCTION(BlueprintPure)
	FVector GetActorLocation() const;
	UFUNCTION(BlueprintPure)
	FRotator GetActorRotation() const;
	UFUNCTION(BlueprintPure)
	FText GetRepresentationText() const { return mRepresentationText; }
	UFUNCTION(BlueprintPure)
	UTexture2D* GetRepresentationTexture() const { return mRepresentationTexture; }
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetRepresentationCompassMaterial() const { return mRepresentationCompassMaterial; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetRepresentationColor() const { return mRepresentationColor; }
	UFUNCTION(BlueprintPure)
	ERepresentationType GetRepresentationType() const { return mRepresentationType; }
	UFUNCTION(BlueprintPure)
	bool GetShouldShowInCompass() const { return mShouldShowInCompass && !mIsHidden; }
	/** For windows with a map. */
	UFUNCTION(BlueprintPure)
	bool GetShouldShowOnMap() const { return mShouldShowOnMap && !mIsHidden; }
	UFUNCTION(BlueprintPure)
	ECompassViewDistance GetCompassViewDistance() const { return mCompassViewDistance; }

	// How the compass draws it. Marks of a kind of their own answer for themselves.

	/** Each mark has an instance of its compass material, and fills it here. */
	virtual void UpdateRepresentationCompassMaterial(UMaterialInstanceDynamic* material, APlayerController* player) const;
	/** Of the icon in the strip; 0 is its middle. */
	virtual float GetCompassHeightAlignment() const { return 0.f; }
	/** It stays at the edge of the strip instead of leaving it. */
	virtual bool IsImportantCompassRepresentation() const { return false; }
	/** The size changes with the distance. */
	virtual bool NeedsDynamicCompassRepresentationScale() const { return false; }
	virtual float CalculateCompassRepresentationScale(APlayerController* player, float distance) const { return 1.f; }
	/** The name changes with the distance. */
	virtual bool NeedsDynamicCompassRepresentationText() const { return false; }
	virtual FText GetDynamicCompassRepresentationText(APlayerController* player, float distance) const
	{
		return mRepresentationText;
	}
	/** Drawn around the icon; null for none. */
	virtual UMaterialInterface* GetRepresentationCompassEffectMaterial() const { return nullptr; }
	virtual FVector2D GetRepresentationCompassEffectSize() const { return FVector2D::ZeroVector; }
	/** With the seconds since it began. False while there is nothing to draw. */
	virtual bool UpdateRepresentationCompassEffectMaterial(
		UMaterialInstanceDynamic* material, APlayerController* player, float distance, float time) const
	{
		return true;
	}

	// How it uncovers the map around itself.

	EFogOfWarRevealType GetFogOfWarRevealType() const { return mFogOfWarRevealType; }
	float GetFogOfWarRevealRadius() const { return mFogOfWarRevealRadius; }

	/** Known to this machine only. */
	bool IsLocal() const { return mIsLocal; }
	AQPActorRepresentationManager* GetActorRepresentationManager() const;

	// How it reaches other machines, where it has the same name: see FQPActorRepresentationReplicator.

	bool IsNameStableForNetworking() const override { return !mIsLocal; }
	/** Client. The map finds the actor whenever it is there. */
	void SetupFromServer(const FGuid& id, UPackageMapClient* map, FNetworkGUID realActor);
	void SerializePlace(FArchive& archive);
	/** All that can change, both ways. */
	virtual void SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info);

protected:
	UPROPERTY()
	FGuid mRepresentationID;
	UPROPERTY()
	bool mIsStatic = false;
	UPROPERTY()
	bool mIsHidden = false;
	UPROPERTY()
	FVector mActorLocation = FVector::ZeroVector;
	UPROPERTY()
	FRotator mActorRotation = FRotator::ZeroRotator;
	UPROPERTY()
	FText mRepresentationText;
	UPROPERTY()
	TObjectPtr<UTexture2D> mRepresentationTexture;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> mRepresentationCompassMaterial;
	UPROPERTY()
	FLinearColor mRepresentationColor = FLinearColor::White;
	UPROPERTY()
	ERepresentationType mRepresentationType = ERepresentationType::RT_Default;
	UPROPERTY()
	ECompassViewDistance mCompassViewDistance = ECompassViewDistance::CVD_Off;
	UPROPERTY()
	bool mShouldShowInCompass = false;
	UPROPERTY()
	bool mShouldShowOnMap = false;
	UPROPERTY()
	EFogOfWarRevealType mFogOfWarRevealType = EFogOfWarRevealType::FOWRT_None;
	UPROPERTY()
	float mFogOfWarRevealRadius = 0.f;

private:
	friend struct FQPActorRepresentationReplicator;

	UPROPERTY()
	TObjectPtr<AActor> mRealActor;
	bool mIsLocal = false;
	FQPRepresentationChanges mChanges;
	TWeakObjectPtr<UPackageMapClient> mServerMap;
	FNetworkGUID mRealActorID;
};
