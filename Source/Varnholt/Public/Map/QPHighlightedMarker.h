#pragma once

#include "Map/QPMapMarker.h"
#include "UObject/Object.h"
#include "QPHighlightedMarker.generated.h"

class AActor;
class UNiagaraComponent;
class UQPActorRepresentation;
class UStaticMeshComponent;

/** Components with which Blueprint classes show a highlighted marker or actor in the world. */
UCLASS(BlueprintType, Blueprintable)
class VARNHOLT_API UQPHighlightedMarker : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPActorRepresentation> mActorRepresentation;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UStaticMeshComponent> mStaticMeshComponent;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UNiagaraComponent> mNiagaraComponent;
};

UCLASS()
class VARNHOLT_API UQPHighlightedMarker_Actor : public UQPHighlightedMarker
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite, SaveGame)
	TObjectPtr<AActor> mActor;
};

UCLASS()
class VARNHOLT_API UQPHighlightedMarker_MapMarker : public UQPHighlightedMarker
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FMapMarker mMapMarker;
};
