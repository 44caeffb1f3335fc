#pragma once

// How often memory was asked for since the program began, on all threads.
long countAllocations();
