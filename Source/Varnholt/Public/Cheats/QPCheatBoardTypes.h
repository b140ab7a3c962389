#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"
#include "UObject/Interface.h"
#include "QPCheatBoardTypes.generated.h"

// Types with which objects describe their functions to the cheat board. The board lists all functions that are marked CheatBoard.

/** Last input in a list of the cheat board. It is restored when the list is shown again. */
USTRUCT()
struct VARNHOLT_API FCheatBoardParamSelectionData
{
	GENERATED_BODY()

	bool IsEmpty() const { return LastInputValue.IsEmpty() && LastFilterValue.IsEmpty() && LastItemSelectedName.IsEmpty(); }

	/** Value that the player typed for this parameter of a cheat. */
	UPROPERTY(Config)
	FString LastInputValue;
	UPROPERTY(Config)
	FString LastFilterValue;
	UPROPERTY(Config)
	FString LastItemSelectedName;
};

/** Last inputs for all parameters of a function. */
USTRUCT()
struct VARNHOLT_API FCheatBoardFunctionSelectionData
{
	GENERATED_BODY()

	UPROPERTY(Config)
	TMap<FName, FCheatBoardParamSelectionData> ParamSelections;
};

/** Defines which classes and assets can be chosen for a parameter, and the names that are displayed. */
class VARNHOLT_API IQPCheatBoardParameterFilter
{
public:
	virtual ~IQPCheatBoardParameterFilter() = default;
	virtual FString GetPrettifiedClassName(UClass* type);
	virtual bool IsClassFilteredOut(UClass* type) const { return false; }
	virtual FString GetPrettifiedAssetName(UObject* asset);
	virtual bool IsAssetFilteredOut(UObject* asset) const { return false; }
};

/** Filter for a parameter of a cheat. Returned by the function `<cheat>_ParamFilter`, which receives the parameter's name. */
USTRUCT()
struct VARNHOLT_API FQPCheatBoardParameterFilter
{
	GENERATED_BODY()

	TSharedPtr<IQPCheatBoardParameterFilter> Filter;
};

/**
 * Filter for all cheat parameters whose type is stored in BaseClassType or BaseAssetType. Returned by functions such as
 * UQPCheatManager::GlobalParameterFilter_GamePhase.
 */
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

/** Implemented by objects that define where the cheat board lists their functions. */
class VARNHOLT_API IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	/** Categories by function name. "Player|Movement:5" stands for the category Movement inside Player. 5 is the function's sort value. */
	virtual TMap<FString, FString> GetFunctionCategories() const = 0;
};
