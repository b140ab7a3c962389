#pragma once

#include "GameFramework/DamageType.h"
#include "GameFramework/DefaultPawn.h"
#include "DamageClasses.generated.h"

UCLASS()
class UFireDamage : public UDamageType
{
	GENERATED_BODY()
};

/** Records the damage events that it gets, with their amounts: "Point 5, Any 5". */
UCLASS()
class AVictim : public ADefaultPawn
{
	GENERATED_BODY()

public:
	explicit AVictim(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UFUNCTION()
	void HearAny(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	UFUNCTION()
	void HearPoint(AActor* damagedActor, float damage, AController* instigatedBy, FVector hitLocation,
		UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType* damageType,
		AActor* damageCauser);
	UFUNCTION()
	void HearRadial(AActor* damagedActor, float damage, const UDamageType* damageType, FVector origin, const FHitResult& hitInfo,
		AController* instigatedBy, AActor* damageCauser);

	FString TakeHeard();
	const UDamageType* LastType = nullptr;

protected:
	void BeginPlay() override;

private:
	void Hear(const TCHAR* event, float damage);

	FString Heard;
};
