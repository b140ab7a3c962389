#pragma once

#include "Blueprints/BlueprintRecord.h"
#include "Player/QPRemoteCallObject.h"
#include "QPBlueprintRemoteCallObject.generated.h"

class AQPBuildableBlueprintDesigner;

/**
 * What players ask of blueprints and of the rooms in which they are drawn, and the road on which a guest copies the server's files.
 *
 * Call the subsystem and the designer instead: on a client they come here by themselves. It is always this object's own player who
 * asks, pays and gets refunds.
 */
UCLASS()
class VARNHOLT_API UQPBlueprintRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// The room in which the player is busy.

	/** Records do not carry their category across: both stand beside it. */
	UFUNCTION(Server, Reliable)
	void Server_SaveBlueprintInDesigner(AQPBuildableBlueprintDesigner* designer, const FBlueprintRecord& record,
		const FBlueprintCategoryRecord& categoryRecord, const FBlueprintSubCategoryRecord& subCategoryRecord);
	UFUNCTION(Server, Reliable)
	void Server_LoadBlueprintInDesigner(AQPBuildableBlueprintDesigner* designer, const FString& blueprintName);
	UFUNCTION(Server, Reliable)
	void Server_ClearBlueprintDesigner(AQPBuildableBlueprintDesigner* designer);

	// Stored blueprints.

	UFUNCTION(Server, Reliable)
	void Server_DeleteBlueprintDescriptor(const FString& blueprintName);
	UFUNCTION(Server, Reliable)
	void Server_SetBlueprintRecordData(const TArray<FBlueprintRecord>& categoryRecords);
	UFUNCTION(Server, Reliable)
	void Server_SetCategoryRecordData(const TArray<FBlueprintCategoryRecord>& categoryRecords);

	// Files, piece by piece: each question gets one answer.

	/** @param currentProgress   how many bytes have arrived */
	UFUNCTION(Server, Reliable)
	void Server_RequestFileData(const FString& fileName, int32 currentProgress);
	UFUNCTION(Client, Reliable)
	void Client_RespondFileDataResponse(const TArray<uint8>& fileData);
	/** The last piece. */
	UFUNCTION(Client, Reliable)
	void Client_RespondFinalFileDataResponse(const TArray<uint8>& fileData, const FBlueprintRecord& record);
	UFUNCTION(Client, Reliable)
	void Client_RespondFileFailure(const FString& fileName);

private:
	/** Others may be far away, and the room is somebody else's. */
	bool IsAtTerminal(const AQPBuildableBlueprintDesigner* designer) const;

	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignDataRemoteCallObject = false;
};
