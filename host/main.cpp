/*
 * The whole program runs within the construction and destruction of the desk.
 */
#include "host/desk.h"

int main() {
    const desk::Desk desk;
}
