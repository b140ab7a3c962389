#include "Metrovane.h"
