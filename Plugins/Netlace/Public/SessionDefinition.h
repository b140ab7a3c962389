#pragma once

#include "Engine/DataAsset.h"
#include "SessionDefinition.generated.h"

/** A variant of a kind of session. Defines, for example, who may join. */
USTRUCT()
struct NETLACE_API FSessionSettingsProfile
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName Name;
	UPROPERTY(EditAnywhere)
	FText DisplayName;
};

/** A kind of online session. The settings of players store its object name. */
UCLASS()
class NETLACE_API USessionDefinition : public UDataAsset
{
	GENERATED_BODY()

public:
	/** Returns false and leaves outProfile unchanged if there is no profile with this name. */
	bool GetProfile(FName name, FSessionSettingsProfile& outProfile) const;

	UPROPERTY(EditAnywhere)
	FText DisplayName;
	UPROPERTY(EditAnywhere)
	bool bJoinable = true;
	UPROPERTY(EditAnywhere)
	FName DefaultProfileName;
	UPROPERTY(EditAnywhere)
	TArray<FSessionSettingsProfile> Profiles;
};
