#include "UObject/Script.h"

#include "Logging/LogMacros.h"
#include "UObject/Class.h"

DEFINE_LOG_CATEGORY_STATIC(LogScript, Log, All);

namespace
{
	thread_local const FFrame* CurrentFrame;
}

FFrame::FFrame(const UFunction* node, UObject* object) : Node(node), Object(object), PreviousFrame(CurrentFrame)
{
	CurrentFrame = this;
}

FFrame::~FFrame()
{
	CurrentFrame = PreviousFrame;
}

const FFrame* FFrame::GetCurrent()
{
	return CurrentFrame;
}

FBlueprintCoreDelegates::FOnScriptException FBlueprintCoreDelegates::OnScriptException;
