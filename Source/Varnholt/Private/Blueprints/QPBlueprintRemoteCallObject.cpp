#include "Blueprints/QPBlueprintRemoteCallObject.h"

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Character/QPCharacterPlayer.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "VarnholtLog.h"

void UQPBlueprintRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPBlueprintRemoteCallObject, mForceNetField_UQPSignDataRemoteCallObject, COND_InitialOnly);
}

// Blueprint designer whose window the player has open

bool UQPBlueprintRemoteCallObject::IsAtTerminal(const AQPBuildableBlueprintDesigner* designer) const
{
	AQPCharacterPlayer* const character = GetOwnerPlayerCharacter();
	// Another player may have dismantled the designer before the server received this player's command.
	return character && IQPDismantleInterface::IsStillThere(designer) && designer->GetInteractingPlayers().Contains(character);
}

// Limited to one call per second, because each takes the server a while.

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_SaveBlueprintInDesigner)
	.WithBuildGun()
	.PerSecond(1)
	.MaxText(FBlueprintRecord::MaxDescriptionLength);
void UQPBlueprintRemoteCallObject::Server_SaveBlueprintInDesigner_Implementation(AQPBuildableBlueprintDesigner* designer,
	const FBlueprintRecord& record, const FBlueprintCategoryRecord& categoryRecord,
	const FBlueprintSubCategoryRecord& subCategoryRecord)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints || !IsAtTerminal(designer))
	{
		return;
	}
	FBlueprintRecord listed = record;
	listed.Category = categoryRecord.IsUndefined
						  ? blueprints->GetCategoryForUndefined()
						  : blueprints->FindCategoryWithNameAndPriority(categoryRecord.CategoryName, categoryRecord.MenuPriority);
	UE_CLOG(!categoryRecord.IsUndefined, LogFactoryBlueprint, Log, TEXT("%s"), *GetFullNameSafe(listed.Category));
	listed.SubCategory = subCategoryRecord.IsUndefined ? blueprints->GetSubCategoryForUndefined()
						 : listed.Category             ? listed.Category->GetSubCategoryByNameAndPriority(
															 subCategoryRecord.SubCategoryName, subCategoryRecord.MenuPriority)
										   : nullptr;
	designer->SaveBlueprint(listed, GetOwnerPlayerController());
}

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_LoadBlueprintInDesigner).WithBuildGun().PerSecond(1);
void UQPBlueprintRemoteCallObject::Server_LoadBlueprintInDesigner_Implementation(
	AQPBuildableBlueprintDesigner* designer, const FString& blueprintName)
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints && IsAtTerminal(designer))
	{
		designer->LoadBlueprintIntoDesigner(blueprints->GetBlueprintDescriptorByName(blueprintName), GetOwnerPlayerController());
	}
}

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_ClearBlueprintDesigner).WithBuildGun().PerSecond(1);
void UQPBlueprintRemoteCallObject::Server_ClearBlueprintDesigner_Implementation(AQPBuildableBlueprintDesigner* designer)
{
	if (IsAtTerminal(designer))
	{
		designer->DismantleCurrentBuildables(GetOwnerPlayerController());
	}
}

// Stored blueprints

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_DeleteBlueprintDescriptor).PerSecond(1);
void UQPBlueprintRemoteCallObject::Server_DeleteBlueprintDescriptor_Implementation(const FString& blueprintName)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints)
	{
		blueprints->DeleteBlueprintDescriptor(blueprints->GetBlueprintDescriptorByName(blueprintName));
	}
}

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_SetBlueprintRecordData)
	.EvenDead()
	.MaxText(FBlueprintRecord::MaxDescriptionLength);
void UQPBlueprintRemoteCallObject::Server_SetBlueprintRecordData_Implementation(const TArray<FBlueprintRecord>& categoryRecords)
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	for (const FBlueprintRecord& record : blueprints ? categoryRecords : TArray<FBlueprintRecord>())
	{
		if (UQPBlueprintDescriptor* const descriptor = blueprints->GetBlueprintDescriptorByName(record.BlueprintName))
		{
			descriptor->UpdateData(record);
		}
	}
}

QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_SetCategoryRecordData).EvenDead().MaxEntries(10000).PerSecond(5);
void UQPBlueprintRemoteCallObject::Server_SetCategoryRecordData_Implementation(
	const TArray<FBlueprintCategoryRecord>& categoryRecords)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->SetCategoryRecords(categoryRecords);
	}
}

// File downloads

// EvenDead, because clients download files before they get a character. PerSecond(150), because each piece of a file needs a call.
QP_SERVER_CALL(UQPBlueprintRemoteCallObject, Server_RequestFileData).EvenDead().PerSecond(150);
void UQPBlueprintRemoteCallObject::Server_RequestFileData_Implementation(const FString& fileName, int32 currentProgress)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	TArray<uint8> piece;
	bool isLast = false;
	if (!blueprints || !blueprints->GetFileData(fileName, currentProgress, piece, isLast))
	{
		Client_RespondFileFailure(fileName);
	}
	else if (isLast)
	{
		Client_RespondFinalFileDataResponse(piece, blueprints->GetBlueprintDescriptorByName(fileName)->GetDescriptorAsRecord());
	}
	else
	{
		Client_RespondFileDataResponse(piece);
	}
}

void UQPBlueprintRemoteCallObject::Client_RespondFileDataResponse_Implementation(const TArray<uint8>& fileData)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->ReceiveFileData(fileData);
	}
}

void UQPBlueprintRemoteCallObject::Client_RespondFinalFileDataResponse_Implementation(
	const TArray<uint8>& fileData, const FBlueprintRecord& record)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->ReceiveFinalFileData(fileData, record);
	}
}

void UQPBlueprintRemoteCallObject::Client_RespondFileFailure_Implementation(const FString& fileName)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->ReceiveFileFailure(fileName);
	}
}
