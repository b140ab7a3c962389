#pragma once

#include "CoreMinimal.h"
#include "UObject/Class.h"
#include "UObject/Object.h"
#include "DataTable.generated.h"

USTRUCT()
struct FTableRowBase
{
	GENERATED_BODY()

	virtual ~FTableRowBase() = default;
};

/** A table of rows that all have the same struct type. Rows are found by name and keep their order. */
UCLASS()
class ENGINE_API UDataTable : public UObject
{
	GENERATED_BODY()

public:
	~UDataTable() override;

	/** In table order. */
	TArray<FName> GetRowNames() const;

	/** Appends all rows. If T is not the row type, logs an error with the context and adds none. */
	template <typename T>
	void GetAllRows(const TCHAR* context, TArray<T*>& outRows) const
	{
		if (CheckRowType(T::StaticStruct(), context))
		{
			outRows.Reserve(outRows.Num() + RowMap.Num());
			for (const auto& row : RowMap)
			{
				outRows.Add(reinterpret_cast<T*>(row.Value));
			}
		}
	}
	template <typename T>
	void GetAllRows(const FString& context, TArray<T*>& outRows) const
	{
		GetAllRows(*context, outRows);
	}
	template <typename T>
	T* FindRow(FName name, const TCHAR* context, bool warnIfRowMissing = true) const
	{
		return CheckRowType(T::StaticStruct(), context)
				   ? reinterpret_cast<T*>(FindRow(name, warnIfRowMissing ? context : nullptr))
				   : nullptr;
	}
	template <typename T>
	T* FindRow(FName name, const FString& context, bool warnIfRowMissing = true) const
	{
		return FindRow<T>(name, *context, warnIfRowMissing);
	}
	template <typename T>
	void ForeachRow(const TCHAR* context, TFunctionRef<void(const FName&, const T&)> visit) const
	{
		if (CheckRowType(T::StaticStruct(), context))
		{
			for (const auto& row : RowMap)
			{
				visit(row.Key, *reinterpret_cast<const T*>(row.Value));
			}
		}
	}

	/** Adds a copy of the row. A row with the same name is replaced and keeps its position. */
	void AddRow(FName name, const FTableRowBase& row);
	/** Adds a row with default values and returns it, so that the caller can fill it. */
	uint8* AddDefaultRow(FName name);
	void RemoveRow(FName name);
	void EmptyTable();

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	UPROPERTY()
	TObjectPtr<UScriptStruct> RowStruct;

private:
	bool CheckRowType(const UScriptStruct* type, const TCHAR* context) const;
	uint8* FindRow(FName name, const TCHAR* contextToWarn) const;

	TMap<FName, uint8*> RowMap;
};
