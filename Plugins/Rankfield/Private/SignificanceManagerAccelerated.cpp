#include "SignificanceManagerAccelerated.h"

USignificanceManagerAccelerated::USignificanceManagerAccelerated() = default;

USignificanceManagerAccelerated::~USignificanceManagerAccelerated() = default;

void USignificanceManagerAccelerated::Update(TArrayView<const FTransform> viewpoints)
{
	Super::Update(viewpoints);
}
