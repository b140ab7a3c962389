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

/** Shortcuts for game code and content. The parameter worldContext can be any object in a world. */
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

	/** The actors are sorted by level. Within a level, the oldest actor comes first. */
	static void GetAllActorsOfClass(const UObject* worldContext, TSubclassOf<AActor> actorClass, TArray<AActor*>& outActors);
	static AActor* GetActorOfClass(const UObject* worldContext, TSubclassOf<AActor> actorClass);

	static double GetTimeSeconds(const UObject* worldContext);
	static double GetRealTimeSeconds(const UObject* worldContext);
	static bool IsGamePaused(const UObject* worldContext);

	// ---- URL options such as "?Key=Value?Key" (GameplayOptions.cpp). Keys ignore case, values are returned unchanged ----

	static FString ParseOption(FString options, const FString& key);
	static bool HasOption(FString options, const FString& key);
	/** Returns `defaultValue` if there is no such option, and 0 if its value is not a number. */
	static int32 GetIntOption(const FString& options, const FString& key, int32 defaultValue);
	/** Removes the first option and returns it in `result`. Returns false if there is none. */
	static bool GrabOption(FString& options, FString& result);
	static void GetKeyValue(const FString& pair, FString& key, FString& value);

	// ---- Damage (GameplayDamage.cpp) ----

	static float ApplyDamage(AActor* damagedActor, float baseDamage, AController* eventInstigator, AActor* damageCauser,
		TSubclassOf<UDamageType> damageType);
	static float ApplyPointDamage(AActor* damagedActor, float baseDamage, const FVector& hitFromDirection, const FHitResult& hit,
		AController* eventInstigator, AActor* damageCauser, TSubclassOf<UDamageType> damageType);
	/** Damages actors in the radius, unless an obstacle on the damage prevention channel shields them. Returns true if any was damaged. */
	static bool ApplyRadialDamageWithFalloff(const UObject* worldContext, float baseDamage, float minimumDamage,
		const FVector& origin, float damageInnerRadius, float damageOuterRadius, float damageFalloff,
		TSubclassOf<UDamageType> damageType, const TArray<AActor*>& ignoreActors, AActor* damageCauser = nullptr,
		AController* instigatedBy = nullptr, ECollisionChannel damagePreventionChannel = ECC_Visibility);

	// ---- Effects (GameplayEffects.cpp in Engine/Visuals). They return null if the template is null ----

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
