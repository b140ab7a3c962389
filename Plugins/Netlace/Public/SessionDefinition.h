#pragma once

#include "Engine/DataAsset.h"
#include "SessionDefinition.generated.h"

/** A choice within a kind of session, such as who may join. */
USTRUCT()
struct NETLACE_API FSessionSettingsProfile
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName Name;
	UPROPERTY(EditAnywhere)
	FText DisplayName;
};

/** A kind of online session. Its object name is what players' settings remember. */
UCLASS()
class NETLACE_API USessionDefinition : public UDataAsset
{
	GENERATED_BODY()

public:
	/** False when there is none of that name; the answer then stays as it was. */
	bool GetProfile(FName name, FSessionSettingsProfile& outProfile) const;

	UPROPERTY(EditAnywhere)
	FText DisplayName;
	/** Others may come in. */
	UPROPERTY(EditAnywhere)
	bool bJoinable = true;
	UPROPERTY(EditAnywhere)
	FName DefaultProfileName;
	UPROPERTY(EditAnywhere)
	TArray<FSessionSettingsProfile> Profiles;
};
