#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

/** Type under which the asset manager lists an asset: the name of a native class, such as "QPSchematic". */
struct FPrimaryAssetType
{
	FPrimaryAssetType() = default;
	FPrimaryAssetType(FName name) : Name(name) {}
	FPrimaryAssetType(const TCHAR* name) : Name(name) {}

	FName GetName() const { return Name; }
	bool IsValid() const { return !Name.IsNone(); }
	FString ToString() const { return Name.ToString(); }
	operator FName() const { return Name; }

	bool operator==(const FPrimaryAssetType&) const = default;
	friend uint32 GetTypeHash(const FPrimaryAssetType& type) { return GetTypeHash(type.Name); }

private:
	FName Name;
};

/** Identifies an asset by its type and its name. As text: "Type:Name". */
struct FPrimaryAssetId
{
	FPrimaryAssetType PrimaryAssetType;
	FName PrimaryAssetName;

	FPrimaryAssetId() = default;
	FPrimaryAssetId(FPrimaryAssetType type, FName name) : PrimaryAssetType(type), PrimaryAssetName(name) {}

	bool IsValid() const { return PrimaryAssetType.IsValid() && !PrimaryAssetName.IsNone(); }
	FString ToString() const
	{
		return IsValid() ? PrimaryAssetType.ToString() + TEXT(":") + PrimaryAssetName.ToString() : FString();
	}

	bool operator==(const FPrimaryAssetId&) const = default;
	friend uint32 GetTypeHash(const FPrimaryAssetId& id)
	{
		return GetTypeHash(id.PrimaryAssetType) * 31 + GetTypeHash(id.PrimaryAssetName);
	}
};
