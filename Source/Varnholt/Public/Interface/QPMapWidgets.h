#pragma once

#include "Blueprint/UserWidget.h"
#include "QPMapWidgets.generated.h"

class AQPActorRepresentationManager;
class AQPMinimapCaptureActor;
class UQPActorRepresentation;
class UQPMapObjectWidget;
class UTexture;

/** A map of the world, drawn by the widget's Blueprint. */
UCLASS(Abstract)
class VARNHOLT_API UQPMapWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UTexture> mFogOfWarTexture;
	UPROPERTY(BlueprintReadWrite)
	TArray<TObjectPtr<UQPMapObjectWidget>> mMapActors;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<AQPActorRepresentationManager> mActorRepresentationManager;
};

/** An icon on the map. */
UCLASS(Abstract)
class VARNHOLT_API UQPMapObjectWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPActorRepresentation> mActorRepresentation;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPMapWidget> mMapWidget;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<AQPMinimapCaptureActor> mMinimapCaptureActor;
	UPROPERTY(BlueprintReadWrite)
	bool mAddedAfterMapOpened = false;
	/** True if the player's map filters show this icon. */
	UPROPERTY(BlueprintReadWrite)
	bool mFilteredVisibility = false;
};
