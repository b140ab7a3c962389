#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"
#include "UObject/Interface.h"
#include "QPCheatBoardTypes.generated.h"

// What objects tell the cheat board about their functions. It lists those marked CheatBoard.

/** How a choice on the cheat board looked last, so that it looks the same the next time. */
USTRUCT()
struct VARNHOLT_API FCheatBoardParamSelectionData
{
	GENERATED_BODY()

	bool IsEmpty() const { return LastInputValue.IsEmpty() && LastFilterValue.IsEmpty() && LastItemSelectedName.IsEmpty(); }

	/** What was typed for it. */
	UPROPERTY(Config)
	FString LastInputValue;
	UPROPERTY(Config)
	FString LastFilterValue;
	UPROPERTY(Config)
	FString LastItemSelectedName;
};

/** The same for all parameters of a function. */
USTRUCT()
struct VARNHOLT_API FCheatBoardFunctionSelectionData
{
	GENERATED_BODY()

	UPROPERTY(Config)
	TMap<FName, FCheatBoardParamSelectionData> ParamSelections;
};

/** Which classes and assets can be chosen for a parameter, and what they are called there. */
class VARNHOLT_API IQPCheatBoardParameterFilter
{
public:
	virtual ~IQPCheatBoardParameterFilter() = default;
	virtual FString GetPrettifiedClassName(UClass* type);
	virtual bool IsClassFilteredOut(UClass* type) const { return false; }
	virtual FString GetPrettifiedAssetName(UObject* asset);
	virtual bool IsAssetFilteredOut(UObject* asset) const { return false; }
};

/** For one parameter: what a function gives that is named like a cheat and "_ParamFilter", and takes the parameter's name. */
USTRUCT()
struct VARNHOLT_API FQPCheatBoardParameterFilter
{
	GENERATED_BODY()

	TSharedPtr<IQPCheatBoardParameterFilter> Filter;
};

/** For all parameters of a class, or of an asset's class: what a function without parameters gives. */
USTRUCT()
struct VARNHOLT_API FQPCheatBoardGlobalParameterFilter : public FQPCheatBoardParameterFilter
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UClass> BaseClassType;
	UPROPERTY()
	TObjectPtr<UClass> BaseAssetType;
};

UINTERFACE()
class VARNHOLT_API UQPCheatBoardFunctionCategoryProvider : public UInterface
{
	GENERATED_BODY()
};

/** Says where its functions stand on the cheat board. */
class VARNHOLT_API IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	/** By the names of the functions: "Player|Movement:5" is fifth below Movement, which is below Player. */
	virtual TMap<FString, FString> GetFunctionCategories() const = 0;
};
