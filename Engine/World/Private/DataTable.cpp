#include "Engine/DataTable.h"

#include "Content/ContentLoaders.h"
#include "EngineLogs.h"
#include "HAL/Memory.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"
#include "UObject/ReferenceCollector.h"

UDataTable::~UDataTable()
{
	EmptyTable();
}

bool UDataTable::CheckRowType(const UScriptStruct* type, const TCHAR* context) const
{
	const bool fits = RowStruct && RowStruct->IsChildOf(type);
	UE_CLOG(!fits, LogDataTable, Error, TEXT("%s: %s holds rows of %s, not of %s"), context, *GetPathName(),
		*GetNameSafe(RowStruct), *type->GetName());
	return fits;
}

uint8* UDataTable::FindRow(FName name, const TCHAR* contextToWarn) const
{
	uint8* const* const row = RowMap.Find(name);
	UE_CLOG(!row && contextToWarn, LogDataTable, Warning, TEXT("%s: %s has no row %s"), contextToWarn, *GetPathName(),
		*name.ToString());
	return row ? *row : nullptr;
}

TArray<FName> UDataTable::GetRowNames() const
{
	TArray<FName> names;
	RowMap.GetKeys(names);
	return names;
}

uint8* UDataTable::AddDefaultRow(FName name)
{
	check(RowStruct);
	if (uint8* const* const known = RowMap.Find(name))
	{
		RowStruct->ClearScriptStruct(*known);
		return *known;
	}
	uint8* const row = static_cast<uint8*>(FMemory::Malloc(RowStruct->GetStructureSize(), uint32(RowStruct->GetMinAlignment())));
	RowStruct->InitializeStruct(row);
	return RowMap.Add(name, row);
}

void UDataTable::AddRow(FName name, const FTableRowBase& row)
{
	RowStruct->CopyScriptStruct(AddDefaultRow(name), &row);
}

void UDataTable::RemoveRow(FName name)
{
	uint8* row = nullptr;
	if (RowMap.RemoveAndCopyValue(name, row))
	{
		RowStruct->DestroyStruct(row);
		FMemory::Free(row);
	}
}

void UDataTable::EmptyTable()
{
	for (const FName& name : GetRowNames())
	{
		RemoveRow(name);
	}
}

void UDataTable::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	const UDataTable* const table = static_cast<UDataTable*>(self);
	for (const auto& row : table->RowMap)
	{
		collector.AddPropertyReferences(table->RowStruct, row.Value);
	}
	Super::AddReferencedObjects(self, collector);
}

// Example in a content file: "type": "DataTable", "rowStruct": "PriceRow", "rows": { "Plate": { "Price": 6 } }

namespace
{
	/** Finds a struct by its full path, or by its name without the prefix letter. */
	UScriptStruct* FindRowStruct(const FString& name)
	{
		UObject* const found = name.Contains(TEXT("/")) ? FindObject<UScriptStruct>(nullptr, *name)
														: StaticFindFirstObject(UScriptStruct::StaticClass(), *name);
		return static_cast<UScriptStruct*>(found);
	}

	UObject* LoadTable(UPackage* package, FName name, const FContentValue& body, FContentErrors& errors)
	{
		CheckContentWords(body, {TEXT("type"), TEXT("rowStruct"), TEXT("rows"), TEXT("tags"), TEXT("versions")}, errors);
		const FContentValue* const structName = body.Find(TEXT("rowStruct"));
		UScriptStruct* const type = structName ? FindRowStruct(structName->GetText()) : nullptr;
		if (!type || !type->IsChildOf(FTableRowBase::StaticStruct()))
		{
			errors.Add(structName ? *structName : body,
				FString::Printf(TEXT("\"rowStruct\" has to name a struct for rows, which \"%s\" is not"),
					structName ? *structName->GetText() : TEXT("")));
			return nullptr;
		}
		UDataTable* const table = NewObject<UDataTable>(package, name);
		table->RowStruct = type;
		if (const FContentValue* const rows = body.Find(TEXT("rows")))
		{
			for (const FContentValue& row : rows->GetElements())
			{
				ImportContentMembers(type, table->AddDefaultRow(FName(*row.GetKey())), table, row, errors);
			}
		}
		return table;
	}

	const FAssetLoaderRegistration TableLoader(TEXT("DataTable"), &LoadTable);
}
