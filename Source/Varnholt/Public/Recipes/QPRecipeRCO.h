#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPRecipeRCO.generated.h"

class UQPRecipe;

/** Carries the recipe manager's lists to a client, piece by piece. Each question gets an answer, be it an empty one. */
UCLASS()
class VARNHOLT_API UQPRecipeRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** @param startIndex   the first entry that the client lacks */
	UFUNCTION(Server, Reliable)
	void Server_RequestAvailableRecipeUpdate(int32 startIndex);
	UFUNCTION(Client, Reliable)
	void Client_RespondAvailableRecipeUpdate(const TArray<TSubclassOf<UQPRecipe>>& recipes);
	UFUNCTION(Server, Reliable)
	void Server_RequestAllRecipeUpdate(int32 startIndex);
	UFUNCTION(Client, Reliable)
	void Client_RespondAllRecipeUpdate(const TArray<TSubclassOf<UQPRecipe>>& recipes);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPRecipeRemoteCallObject = false;
};
