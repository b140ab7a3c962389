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

/** All that one sign shows. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPrefabSignData
{
	GENERATED_BODY()

	/** No sign needs more. Longer texts are cut. */
	static constexpr int32 MaxTextLength = 1000;
	/** Texts and icons together. */
	static constexpr int32 MaxElements = 64;

	/** Equal for signs that look the same; others may have the same one, too. Only for this machine, and this run. */
	uint32 GetGUID() const;
	/** To the letter. */
	bool LooksLike(const FPrefabSignData& other) const;
	/** As far as colours, glow and gloss go. */
	bool HasSurfaceOf(const FPrefabSignData& other) const;
	void TakeSurfaceOf(const FPrefabSignData& other);
	/** Brings numbers into their ranges, whoever wrote them. */
	void ClampNumbers();

	UPROPERTY(BlueprintReadWrite)
	TSoftClassPtr<UQPSignPrefabWidget> PrefabLayout;
	/** By the names of the layout's elements, as the icons. */
	UPROPERTY(BlueprintReadWrite)
	TMap<FString, FString> TextElementData;
	/** Numbers of AQPIconDatabaseSubsystem. */
	UPROPERTY(BlueprintReadWrite)
	TMap<FString, int32> IconElementData;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor ForegroundColor = FLinearColor::Black;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor BackgroundColor = FLinearColor::Black;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor AuxiliaryColor = FLinearColor::Black;
	/** How much it glows: 0 to 3, and only whole numbers differ. */
	UPROPERTY(BlueprintReadWrite)
	float Emissive = 0.f;
	/** 0 to 1. */
	UPROPERTY(BlueprintReadWrite)
	float Glossiness = 0.f;
	/** Of the sign that it was taken from. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPSignTypeDescriptor> SignTypeDesc;
	/** A client has it from the server, and need not tell it. */
	bool bFromServer = false;
};

/** The question for what signs show, and the answer. It is written from the signs themselves as it leaves the server. */
USTRUCT()
struct VARNHOLT_API FSignRPC_Data
{
	GENERATED_BODY()

	/** In one question. */
	static constexpr int32 MaxSigns = 32;

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableWidgetSign>> Signs;
	/** The answer, as it has arrived. */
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

/** What a player wants a sign to show. Somebody else may be writing on it, too: only what is new is sent. */
USTRUCT()
struct VARNHOLT_API FClientSetSignData
{
	GENERATED_BODY()

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);
	/** Leaves out what the player has seen there before. */
	void LeaveOut(const FPrefabSignData& before);
	/** Puts in what the sign shows now, where that was left out. Texts and icons that are missing stay as they are anyway. */
	void PutIn(const FPrefabSignData& now);

	UPROPERTY()
	TObjectPtr<AQPBuildableWidgetSign> Sign;
	UPROPERTY()
	FPrefabSignData SignData;
	UPROPERTY()
	bool bKeepsSurface = false;
};

template <>
struct TStructOpsTypeTraits<FClientSetSignData> : TStructOpsTypeTraitsBase2<FClientSetSignData>
{
	enum
	{
		WithNetSerializer = true
	};
};

/** What players copy from one sign to the next. */
UCLASS()
class VARNHOLT_API UQPSignClipboardSettings : public UQPFactoryClipboardSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	FPrefabSignData mPrefabSignData;
};
