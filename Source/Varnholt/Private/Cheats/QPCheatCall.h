#pragma once

#include "Player/QPServerCall.h"

/** Stands above each `Server_` function of a cheat manager: admins reach everything with cheats, the dead as well. */
#define QP_CHEAT_CALL(Function) QP_SERVER_CALL(UQPCheatManager, Function).ForAdmins().EvenDead().OnAnyPlayer().FromAfar()
