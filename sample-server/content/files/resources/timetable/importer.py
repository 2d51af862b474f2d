"""Reads a ferry company's timetable and says what is wrong with it before anything is published."""

import csv
import datetime as dt
from dataclasses import dataclass
from pathlib import Path


@dataclass(frozen=True)
class Departure:
    line: str
    pier: str
    leaves: dt.time
    weekdays: frozenset[int]


def read_departures(path: Path) -> tuple[list[Departure], list[str]]:
    departures, problems = [], []
    with path.open(encoding="utf-8-sig", newline="") as file:
        for number, row in enumerate(csv.DictReader(file), start=2):
            try:
                departures.append(
                    Departure(
                        line=row["line"].strip(),
                        pier=row["pier"].strip(),
                        leaves=dt.time.fromisoformat(row["leaves"]),
                        weekdays=frozenset(int(day) for day in row["weekdays"]),
                    )
                )
            except (KeyError, ValueError) as error:
                # 一行错误不应该挡住其余的班次。
                problems.append(f"line {number}: {error}")
    return departures, problems


def overlapping(departures: list[Departure]) -> list[tuple[Departure, Departure]]:
    """Two boats can't leave one pier within five minutes."""
    ordered = sorted(departures, key=lambda one: (one.pier, one.leaves))
    return [
        (first, second)
        for first, second in zip(ordered, ordered[1:])
        if first.pier == second.pier
        and first.weekdays & second.weekdays
        and (second.leaves.hour * 60 + second.leaves.minute) - (first.leaves.hour * 60 + first.leaves.minute) < 5
    ]
