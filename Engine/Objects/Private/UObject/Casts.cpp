#include "Templates/Casts.h"

#include "Logging/LogMacros.h"

DEFINE_LOG_CATEGORY_STATIC(LogCasts, Log, All);

void CastLogError(const UObject* from, const UClass* to)
{
	if (from)
	{
		UE_LOG(LogCasts, Fatal, TEXT("Cast of %s to %s failed"), *from->GetFullName(), *to->GetName());
	}
	UE_LOG(LogCasts, Fatal, TEXT("Cast of nullptr to %s failed"), *to->GetName());
	__builtin_unreachable();
}
