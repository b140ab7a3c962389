#include "Machines/QPProductionStatus.h"

const FVector& GetProductionStatusColor(EProductionStatus status)
{
	static const FVector Colors[] = {{0, 0, 0}, {0, 1, 0}, {0.15f, 0.225f, 0.75f}, {1, 1, 0}, {1, 0, 0}};
	static_assert(UE_ARRAY_COUNT(Colors) == uint8(EProductionStatus::IS_MAX));
	return Colors[status < EProductionStatus::IS_MAX ? uint8(status) : 0];
}
