#pragma once

#include "CoreMinimal.h"
#include "UObject/Class.h"
#include "UObject/Object.h"
#include "DataTable.generated.h"

/** The base of what stands in a row. */
USTRUCT()
struct FTableRowBase
{
	GENERATED_BODY()

	virtual ~FTableRowBase() = default;
};

/** Rows of one struct type, found by name, in the table's own order. */
UCLASS()
class ENGINE_API UDataTable : public UObject
{
	GENERATED_BODY()

public:
	~UDataTable() override;

	/** In table order. */
	TArray<FName> GetRowNames() const;

	/** A wrong row type is logged with the context and gives nothing. */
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

	/** Copies the row; one of the same name is replaced where it stands. */
	void AddRow(FName name, const FTableRowBase& row);
	/** A row of defaults, to be filled. */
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
