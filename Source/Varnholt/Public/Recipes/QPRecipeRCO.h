#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPRecipeRCO.generated.h"

class UQPRecipe;

/** Sends the lists of the recipe manager to a client in parts. Every request gets an answer, which may be empty. */
UCLASS()
class VARNHOLT_API UQPRecipeRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** @param startIndex   index of the first entry that the client does not have yet */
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
