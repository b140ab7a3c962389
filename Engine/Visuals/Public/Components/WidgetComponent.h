#pragma once

#include "Components/MeshComponent.h"
#include "Templates/SubclassOf.h"
#include "WidgetComponent.generated.h"

class SWindow;
class UTextureRenderTarget2D;
class UUserWidget;

UENUM()
enum class EWidgetBlendMode : uint8
{
	Opaque,
	Masked,
	Transparent
};

UENUM()
enum class EWidgetSpace : uint8
{
	World,
	Screen
};

/**
 * Shows a widget in the world, or provides its image for other materials. The image is empty, but the component stores which widget it
 * would show.
 *
 * Where nothing is drawn, as on dedicated servers, there are no widgets.
 */
UCLASS()
class ENGINE_API UWidgetComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UWidgetComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void SetWidget(UUserWidget* widget);
	/** Returns null until the widget exists. It is created at registration if there is a widget class. */
	UUserWidget* GetUserWidgetObject() const { return Widget; }
	void SetWidgetClass(TSubclassOf<UUserWidget> type);
	TSubclassOf<UUserWidget> GetWidgetClass() const { return WidgetClass; }
	/** Creates the widget and replaces material 0 with a dynamic instance. Also called at registration. */
	virtual void InitWidget();

	void SetDrawSize(FVector2D size);
	void SetBlendMode(EWidgetBlendMode mode) { BlendMode = mode; }
	void SetWidgetSpace(EWidgetSpace space) { Space = space; }

	/**
	 * Returns null until the first update after registration. That update comes before all next-tick timers that are set after the
	 * registration.
	 */
	UTextureRenderTarget2D* GetRenderTarget() const { return RenderTarget; }
	/** Returns the dynamic instance of material 0 that shows the image. Null until it is created. */
	UMaterialInstanceDynamic* GetMaterialInstance() const;
	/** Draws the widget at once. It is also drawn in each tick. */
	virtual void DrawWidgetToRenderTarget(float deltaTime);
	int32 GetNumDraws() const { return NumDraws; }
	/** Returns the widget that was drawn last. */
	UUserWidget* GetDrawnWidget() const { return DrawnWidget; }

	int32 GetNumMaterials() const override { return 1; }
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	UPROPERTY()
	EWidgetBlendMode BlendMode = EWidgetBlendMode::Masked;
	UPROPERTY()
	EWidgetSpace Space = EWidgetSpace::World;

protected:
	void OnRegister() override;
	void OnUnregister() override;

private:
	void UpdateRenderTarget();
	void ShowWidget();

	UPROPERTY(EditAnywhere)
	TSubclassOf<UUserWidget> WidgetClass;
	/** Window that contains the widget. */
	TSharedPtr<SWindow> Window;

	UPROPERTY()
	FIntPoint DrawSize = FIntPoint(500, 500);
	UPROPERTY(Transient)
	TObjectPtr<UUserWidget> Widget;
	UPROPERTY(Transient)
	TObjectPtr<UUserWidget> DrawnWidget;
	UPROPERTY(Transient)
	TObjectPtr<UTextureRenderTarget2D> RenderTarget;
	int32 NumDraws = 0;
};
