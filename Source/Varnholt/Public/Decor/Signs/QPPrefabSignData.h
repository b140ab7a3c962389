#pragma once

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Containers/Map.h"
#include "Math/Color.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPPrefabSignData.generated.h"

class AQPBuildableWidgetSign;
class UPackageMap;
class UQPSignPrefabWidget;
class UQPSignTypeDescriptor;

/** The whole content of one sign. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPrefabSignData
{
	GENERATED_BODY()

	/** Longer texts are cut off. */
	static constexpr int32 MaxTextLength = 1000;
	/** Maximum number of texts, and maximum number of icons. */
	static constexpr int32 MaxElements = 64;

	/** Returns a hash of the content. Different signs can have the same hash. Only valid in this process. */
	uint32 GetGUID() const;
	/** True if the whole content is equal. Texts are case-sensitive. */
	bool LooksLike(const FPrefabSignData& other) const;
	void ClampNumbers();

	UPROPERTY(BlueprintReadWrite)
	TSoftClassPtr<UQPSignPrefabWidget> PrefabLayout;
	/** Name of each text element in the layout, and its text. */
	UPROPERTY(BlueprintReadWrite)
	TMap<FString, FString> TextElementData;
	/** Name of each icon element in the layout, and the ID of its icon in AQPIconDatabaseSubsystem. */
	UPROPERTY(BlueprintReadWrite)
	TMap<FString, int32> IconElementData;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor ForegroundColor = FLinearColor::Black;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor BackgroundColor = FLinearColor::Black;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor AuxiliaryColor = FLinearColor::Black;
	/** Level of the glow: 0, 1, 2 or 3. */
	UPROPERTY(BlueprintReadWrite)
	float Emissive = 0.f;
	/** From 0 to 1. */
	UPROPERTY(BlueprintReadWrite)
	float Glossiness = 0.f;
	/** Type of the sign that the content was copied from. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPSignTypeDescriptor> SignTypeDesc;
	/** True if a client has received the content from the server, and need not send it back. */
	bool bFromServer = false;
};

/** Request of a client for the content of signs. The server answers with the same struct. */
USTRUCT()
struct VARNHOLT_API FSignRPC_Data
{
	GENERATED_BODY()

	static constexpr int32 MaxSigns = 32;

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableWidgetSign>> Signs;
	/** Client: content of the signs from the server. Always empty on the server, which reads the signs directly. */
	UPROPERTY()
	TMap<TObjectPtr<AQPBuildableWidgetSign>, FPrefabSignData> SignToDataMap;
	bool bIsResponse = false;
};

template <>
struct TStructOpsTypeTraits<FSignRPC_Data> : TStructOpsTypeTraitsBase2<FSignRPC_Data>
{
	enum
	{
		WithNetSerializer = true
	};
};

/** A player's change to a sign, with the whole new content. If two players change a sign at the same moment, the last change wins. */
USTRUCT()
struct VARNHOLT_API FClientSetSignData
{
	GENERATED_BODY()

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	TObjectPtr<AQPBuildableWidgetSign> Sign;
	UPROPERTY()
	FPrefabSignData SignData;
};

template <>
struct TStructOpsTypeTraits<FClientSetSignData> : TStructOpsTypeTraitsBase2<FClientSetSignData>
{
	enum
	{
		WithNetSerializer = true
	};
};

/** Content that players copy from one sign to another. */
UCLASS()
class VARNHOLT_API UQPSignClipboardSettings : public UQPFactoryClipboardSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	FPrefabSignData mPrefabSignData;
};
