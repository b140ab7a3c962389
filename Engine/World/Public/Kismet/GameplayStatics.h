#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Templates/SubclassOf.h"
#include "GameplayStatics.generated.h"

class AActor;
class AController;
class AGameModeBase;
class AGameStateBase;
class APawn;
class APlayerCameraManager;
class APlayerController;
class UDamageType;
class UDecalComponent;
class UGameInstance;
class UInterface;
class UMaterialInterface;
class UParticleSystem;
class UParticleSystemComponent;
class USceneComponent;
struct FHitResult;

enum class EPSCPoolMethod : uint8
{
	None,
	AutoRelease,
	ManualRelease,
	ManualRelease_OnComplete,
	FreeInPool
};

/** What game code and content do every day, in one call from any object that lies in a world. */
UCLASS()
class ENGINE_API UGameplayStatics : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	// ---- World and players (GameplayStatics.cpp) ----

	static UGameInstance* GetGameInstance(const UObject* worldContext);
	static AGameStateBase* GetGameState(const UObject* worldContext);
	static APlayerController* GetPlayerController(const UObject* worldContext, int32 playerIndex);
	static APawn* GetPlayerPawn(const UObject* worldContext, int32 playerIndex);

	/** In the order of the world's lists, taken once. */
	static void GetAllActorsOfClass(const UObject* worldContext, TSubclassOf<AActor> actorClass, TArray<AActor*>& outActors);
	static AActor* GetActorOfClass(const UObject* worldContext, TSubclassOf<AActor> actorClass);

	static double GetTimeSeconds(const UObject* worldContext);
	static double GetRealTimeSeconds(const UObject* worldContext);
	static bool IsGamePaused(const UObject* worldContext);

	// ---- Options of a URL, "?Key=Value?Key": keys ignore case, values arrive unchanged (GameplayOptions.cpp) ----

	static FString ParseOption(FString options, const FString& key);
	static bool HasOption(FString options, const FString& key);
	/** A value that is no number reads 0. */
	static int32 GetIntOption(const FString& options, const FString& key, int32 defaultValue);
	/** Takes one option off the front. False when there is none left. */
	static bool GrabOption(FString& options, FString& result);
	static void GetKeyValue(const FString& pair, FString& key, FString& value);

	// ---- Damage (GameplayDamage.cpp) ----

	static float ApplyDamage(AActor* damagedActor, float baseDamage, AController* eventInstigator, AActor* damageCauser,
		TSubclassOf<UDamageType> damageType);
	static float ApplyPointDamage(AActor* damagedActor, float baseDamage, const FVector& hitFromDirection, const FHitResult& hit,
		AController* eventInstigator, AActor* damageCauser, TSubclassOf<UDamageType> damageType);
	/** An actor without a clear line to the origin on the prevention channel takes none. True when somebody was hurt. */
	static bool ApplyRadialDamageWithFalloff(const UObject* worldContext, float baseDamage, float minimumDamage,
		const FVector& origin, float damageInnerRadius, float damageOuterRadius, float damageFalloff,
		TSubclassOf<UDamageType> damageType, const TArray<AActor*>& ignoreActors, AActor* damageCauser = nullptr,
		AController* instigatedBy = nullptr, ECollisionChannel damagePreventionChannel = ECC_Visibility);

	// ---- Effects (GameplayEffects.cpp in visuals). Null for a null template ----

	static UParticleSystemComponent* SpawnEmitterAtLocation(const UObject* worldContext, UParticleSystem* emitterTemplate,
		FVector location, FRotator rotation = FRotator::ZeroRotator, FVector scale = FVector::OneVector, bool autoDestroy = true,
		EPSCPoolMethod poolingMethod = EPSCPoolMethod::None, bool autoActivate = true);
	static UParticleSystemComponent* SpawnEmitterAttached(UParticleSystem* emitterTemplate, USceneComponent* attachToComponent,
		FName attachPointName = NAME_None, FVector location = FVector::ZeroVector, FRotator rotation = FRotator::ZeroRotator,
		FVector scale = FVector::OneVector, EAttachLocation::Type locationType = EAttachLocation::KeepRelativeOffset,
		bool autoDestroy = true, EPSCPoolMethod poolingMethod = EPSCPoolMethod::None, bool autoActivate = true);
	static UDecalComponent* SpawnDecalAtLocation(const UObject* worldContext, UMaterialInterface* decalMaterial,
		FVector decalSize, FVector location, FRotator rotation = FRotator(-90, 0, 0), float lifeSpan = 0.f);
};
