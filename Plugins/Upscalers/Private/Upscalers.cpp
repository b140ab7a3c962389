#include "DLSSLibrary.h"
#include "HAL/IConsoleManager.h"
#include "XeSSBlueprintLibrary.h"

// No pictures are rendered here, so no upscaler is supported. The console variables only store their values.

bool UDLSSLibrary::bIsSupported = false;
bool UXeSSBlueprintLibrary::bIsSupported = false;

static TAutoConsoleVariable<int32> CVarDLSSEnable(TEXT("r.NGX.DLSS.Enable"), 0, TEXT("If 1, the picture is upscaled with DLSS."));
static TAutoConsoleVariable<int32> CVarDLSSPreset(
	TEXT("r.NGX.DLSS.Preset"), 0, TEXT("Preset of DLSS, from a sharp to a stable picture."));
static TAutoConsoleVariable<int32> CVarXeSSEnabled(TEXT("r.XeSS.Enabled"), 0, TEXT("If 1, the picture is upscaled with XeSS."));
static TAutoConsoleVariable<int32> CVarFSREnabled(
	TEXT("r.FidelityFX.FSR3.Enabled"), 0, TEXT("If 1, the picture is upscaled with FSR 3."));
