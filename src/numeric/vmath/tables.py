#!/usr/bin/env python3
"""Writes tables.cpp. Plain doubles would get the last bit of some entries wrong, so everything is
computed with 140 digits first: ./tables.py > tables.cpp"""
from decimal import Decimal, getcontext
from fractions import Fraction

getcontext().prec = 140
LN2, LN10 = Decimal(2).ln(), Decimal(10).ln()


def arctan_of_inverse(n):
    total, term, k = Decimal(0), Decimal(1) / n, 0
    while abs(term) > Decimal(10) ** -139:
        total += term / (2 * k + 1)
        term, k = -term / (n * n), k + 1
    return total


PI = 4 * (4 * arctan_of_inverse(5) - arctan_of_inverse(239))


def sine(x):
    total, term, k = Decimal(0), x, 1
    while abs(term) > Decimal(10) ** -139:
        total, term, k = total + term, -term * x * x / ((k + 1) * (k + 2)), k + 2
    return round(total, 130)


def rounded(x, bits, to_zero=False):
    """x with a significand of so many bits: to nearest, or towards zero."""
    x = Fraction(x)
    if x == 0:
        return x
    unit, size = Fraction(1), abs(x)
    while size / unit >= 2 ** bits:
        unit *= 2
    while size / unit < 2 ** (bits - 1):
        unit /= 2
    return (int(x / unit) if to_zero else round(x / unit)) * unit


def literal(x, bits):
    text = float(x).hex()
    mantissa, exponent = text.split("p")
    if "." in mantissa:
        mantissa = mantissa.rstrip("0").rstrip(".")
    return f"{mantissa}p{exponent}" + ("f" if bits == 24 else "")


def table(comment, declaration, rows, bits, in_line):
    print(f"\n// {comment}\n{declaration} = {{")
    cells = ["{" + ", ".join(literal(x, bits) for x in row) + "}," if isinstance(row, tuple) else literal(row, bits) + ","
             for row in rows]
    for i in range(0, len(cells), in_line):
        print("    " + " ".join(cells[i:i + in_line]))
    print("};")


def power_of_two(k, steps):
    return (LN2 * k / steps).exp()


def exp_row(k):
    exact = power_of_two(k, 128)
    high = rounded(exact, 24, to_zero=True)
    return high, rounded((Fraction(exact) - high) / high, 24)


def log10_row(j):
    scale = Fraction(111, 256)
    r = rounded(scale / (1 + Fraction(j, 128)), 8, to_zero=True)
    c = r / scale * (2 if j >= 64 else 1)
    value = -(Decimal(c.numerator) / Decimal(c.denominator)).ln() / LN10 if c != 1 else Decimal(0)
    high = rounded(value, 9, to_zero=True)
    return r, high, rounded(Fraction(value) - high, 24)


def sincos_row(m):
    exact_sine = sine(PI * (m % 32) / 32) if m % 32 else Decimal(0)
    cosine = sine(PI * (16 - m % 32) / 32) if m % 32 != 16 else Decimal(0)
    if m >= 32:
        exact_sine, cosine = -exact_sine, -cosine
    power = Fraction(0)
    if cosine:
        power = min((Fraction(1, 2 ** k) for k in range(8)), key=lambda p: abs(p - abs(Fraction(cosine))))
        power = power if cosine > 0 else -power
    head = rounded(exact_sine, 53)
    return rounded(Fraction(cosine) - power, 53), head, rounded(Fraction(exact_sine) - head, 24), power


print("// Written by tables.py: change that, not this.\n// clang-format off\n#include \"numeric/vmath/tables.h\"")
table("2^(k/128) as hi (1 + lo)", "const ExpRow PowExpTable[128]", map(exp_row, range(128)), 24, 3)
table("The significand bits of 2^(k/128)", "const double PowElemExpTable[128]",
      (rounded(power_of_two(k, 128), 53) for k in range(128)), 53, 4)
table("ln(1 + j/256) and 1 / (1 + j/256)", "const LogRow PowLogTable[257]",
      ((rounded((1 + Decimal(j) / 256).ln(), 53), rounded(Fraction(256, 256 + j), 53)) for j in range(257)), 53, 2)
table("See Log10Row", "const Log10Row Log10Table[129]", map(log10_row, range(129)), 24, 2)
table("See SinCosRow", "const SinCosRow SinCosTable[64]", map(sincos_row, range(64)), 53, 1)
