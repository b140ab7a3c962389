#pragma once

#include "Internationalization/Text.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Color.h"
#include "Math/Vector2D.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPSignTypeDescriptor.generated.h"

class UQPSignPrefabWidget;
struct FIconData;

/** Defines what all signs of one type can show. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSignTypeDescriptor : public UObject
{
	GENERATED_BODY()
public:
	/** Size for which the sign's layouts are made. They are scaled from this size to the resolution of the sign. */
	UFUNCTION(BlueprintPure)
	FVector2D GetSignCanvasDimensions() const { return mSignCanvasDimensions; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetDefaultForegroundColor() const { return mDefaultForegroundColor; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetDefaultBackgroundColor() const { return mDefaultBackgroundColor; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetDefaultAuxiliaryColor() const { return mDefaultAuxiliaryColor; }
	UFUNCTION(BlueprintPure)
	TMap<FString, FString> GetTextElementNameMap() const { return mTextElementNameMap; }
	UFUNCTION(BlueprintPure)
	TMap<FString, FText> GetTextElementLocTextMap() const { return mTextElementLocTextMap; }
	UFUNCTION(BlueprintPure)
	TMap<FString, UObject*> GetIconElementNameMap() const;
	UFUNCTION(BlueprintPure)
	TArray<TSoftClassPtr<UQPSignPrefabWidget>> GetPrefabArray() const { return mPrefabArray; }
	/** True if there is a text or an icon element with this name. */
	UFUNCTION(BlueprintPure)
	bool IsValidElementName(const FString& name) const;

	/** True for the background of the sign. Its icon has to be a material. */
	static bool IsBackground(const FString& elementName);
	/** True if players can choose this icon for the element. */
	static bool IsIconOffered(const FString& elementName, const FIconData& icon);
	static TArray<TSoftClassPtr<UQPSignPrefabWidget>> GetLayouts(TSubclassOf<UQPSignTypeDescriptor> inClass);
	/** Returns the index of the layout in mPrefabArray, or -1 if the layout belongs to another type. */
	static int32 FindLayout(TSubclassOf<UQPSignTypeDescriptor> inClass, const TSoftClassPtr<UQPSignPrefabWidget>& layout);

protected:
	UPROPERTY(EditDefaultsOnly)
	FVector2D mSignCanvasDimensions = FVector2D::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mDefaultForegroundColor = FLinearColor::Transparent;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mDefaultBackgroundColor = FLinearColor::Transparent;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mDefaultAuxiliaryColor = FLinearColor::Transparent;
	/** Texts of new signs, by element name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FString> mTextElementNameMap;
	/**
	 * Translated texts of new signs, by element name. They replace the texts in mTextElementNameMap. The language is that of the server.
	 */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FText> mTextElementLocTextMap;
	/** Icons of new signs, by element name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, TObjectPtr<UObject>> mIconElementNameMap;
	/** Layouts for this type of sign. New signs use the first one. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPSignPrefabWidget>> mPrefabArray;
};

/** Reads properties of sign types. If the type is null, the output parameters stay unchanged. */
UCLASS()
class VARNHOLT_API UQPSignLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static void GetCanvasDimensionsFromSignDescriptor(
		TSubclassOf<UQPSignTypeDescriptor> signDescriptor, FVector2D& out_canvasDimensions);
	UFUNCTION(BlueprintPure)
	static void GetDefaultColorsFromSignDescriptor(TSubclassOf<UQPSignTypeDescriptor> signDescriptor,
		FLinearColor& out_foreground, FLinearColor& out_background, FLinearColor& out_auxiliary);
	UFUNCTION(BlueprintPure)
	static void GetTextElementNameMapFromSignDescriptor(
		TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, FString>& out_textElementMap);
	UFUNCTION(BlueprintPure)
	static void GetTextElementLocMapFromSignDescriptor(
		TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, FText>& out_textElementMap);
	UFUNCTION(BlueprintPure)
	static void GetIconElementNameMapFromSignDescriptor(
		TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TMap<FString, UObject*>& out_iconElementMap);
	UFUNCTION(BlueprintPure)
	static void GetPrefabLayoutsFromSignDescriptor(
		TSubclassOf<UQPSignTypeDescriptor> signDescriptor, TArray<TSoftClassPtr<UQPSignPrefabWidget>>& out_prefabLayouts);
};
