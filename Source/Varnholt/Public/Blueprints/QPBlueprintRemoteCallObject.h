#pragma once

#include "Blueprints/BlueprintRecord.h"
#include "Player/QPRemoteCallObject.h"
#include "QPBlueprintRemoteCallObject.generated.h"

class AQPBuildableBlueprintDesigner;

/**
 * Remote calls for blueprints and blueprint designers, and for the download of the server's blueprint files.
 *
 * Other code does not use this object directly: it calls AQPBlueprintSubsystem and the designer, which use this object on clients. The
 * player who owns this object is always the one who pays and gets refunds.
 */
UCLASS()
class VARNHOLT_API UQPBlueprintRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Commands for the blueprint designer whose window the player has open

	/** The categories are separate parameters, because the categories in an FBlueprintRecord are not replicated. */
	UFUNCTION(Server, Reliable)
	void Server_SaveBlueprintInDesigner(AQPBuildableBlueprintDesigner* designer, const FBlueprintRecord& record,
		const FBlueprintCategoryRecord& categoryRecord, const FBlueprintSubCategoryRecord& subCategoryRecord);
	UFUNCTION(Server, Reliable)
	void Server_LoadBlueprintInDesigner(AQPBuildableBlueprintDesigner* designer, const FString& blueprintName);
	UFUNCTION(Server, Reliable)
	void Server_ClearBlueprintDesigner(AQPBuildableBlueprintDesigner* designer);

	// Stored blueprints

	UFUNCTION(Server, Reliable)
	void Server_DeleteBlueprintDescriptor(const FString& blueprintName);
	UFUNCTION(Server, Reliable)
	void Server_SetBlueprintRecordData(const TArray<FBlueprintRecord>& categoryRecords);
	UFUNCTION(Server, Reliable)
	void Server_SetCategoryRecordData(const TArray<FBlueprintCategoryRecord>& categoryRecords);

	// File downloads, one piece for each request

	/** @param currentProgress   number of bytes that the client has received */
	UFUNCTION(Server, Reliable)
	void Server_RequestFileData(const FString& fileName, int32 currentProgress);
	UFUNCTION(Client, Reliable)
	void Client_RespondFileDataResponse(const TArray<uint8>& fileData);
	UFUNCTION(Client, Reliable)
	void Client_RespondFinalFileDataResponse(const TArray<uint8>& fileData, const FBlueprintRecord& record);
	UFUNCTION(Client, Reliable)
	void Client_RespondFileFailure(const FString& fileName);

private:
	/** Returns true if the player has the designer's window open. Otherwise, the player must not change the designer. */
	bool IsAtTerminal(const AQPBuildableBlueprintDesigner* designer) const;

	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignDataRemoteCallObject = false;
};
