#pragma once

#include "Containers/String.h"
#include "UObject/Interface.h"
#include "QPBuildingTagInterface.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPBuildingTagInterface : public UInterface
{
	GENERATED_BODY()
};

/** Building to which players can give a name */
class VARNHOLT_API IQPBuildingTagInterface
{
	GENERATED_BODY()
public:
	/** Shows or hides the name. */
	UFUNCTION(BlueprintNativeEvent)
	void SetHasBuildingTag(bool hasBuildingTag);
	virtual void SetHasBuildingTag_Implementation(bool hasBuildingTag) {}
	UFUNCTION(BlueprintNativeEvent)
	FString GetBuildingTag() const;
	virtual FString GetBuildingTag_Implementation() const { return FString(); }
	UFUNCTION(BlueprintNativeEvent)
	void SetBuildingTag(const FString& buildingTag);
	virtual void SetBuildingTag_Implementation(const FString& buildingTag) {}
	UFUNCTION(BlueprintNativeEvent)
	bool HasBuildingTag() const;
	virtual bool HasBuildingTag_Implementation() const { return false; }
};
