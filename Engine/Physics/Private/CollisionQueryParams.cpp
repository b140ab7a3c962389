#include "CollisionQueryParams.h"

const FCollisionQueryParams FCollisionQueryParams::DefaultQueryParam{};
const FComponentQueryParams FComponentQueryParams::DefaultComponentQueryParams{};
const FCollisionResponseParams FCollisionResponseParams::DefaultResponseParam{};
const FCollisionObjectQueryParams FCollisionObjectQueryParams::DefaultObjectQueryParam{};
