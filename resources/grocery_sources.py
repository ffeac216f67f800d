"""Collects what a household's grocery plan rests on, and prints it as one JSON value.

    python3 grocery_sources.py --hub FOLDER

The folder holds up to three others; each may have folders of its own:

    calendar/*.ics         calendars, as every calendar application exports them
    reminders/*.txt, *.md  shopping requests, one a line; "- [x] Milk" is done
    orders/*.csv           what was bought, one item a line, under these headings:
                           order,merchant,date,item,quantity,price
                           and, where known: kind,status,total,refund

A list of orders may be as any spreadsheet saves it. Rows that can't be read, such as one with the sum, are left out.
A file that can't be read costs its own content, and its source is reported as failed. "calendars" has the name of the
calendar in each file; for one that can't be read it is null.
"""

import argparse
import codecs
import csv
import hashlib
import json
import re
import sys
from collections import defaultdict
from datetime import date, datetime, timedelta, timezone
from decimal import Decimal
from itertools import count
from pathlib import Path
from zoneinfo import ZoneInfo

# Plans reach a year ahead; the weeks behind are for looking back.
WEEKS_BEHIND = 9
WEEKS_AHEAD = 54

# Midnight comes so many hours earlier in Auckland than in Greenwich, and ten later in Honolulu.
FARTHEST_EAST = 13

WEEKDAYS = ["MO", "TU", "WE", "TH", "FR", "SA", "SU"]


# --- calendars ---------------------------------------------------------------


def read_components(text):
    """The events of an iCalendar text, each as {property: [(time zone, value)]}, and the calendar's name."""
    events, name, stack, is_whole = [], None, [], False
    for line in re.sub(r"\r?\n[ \t]", "", text).splitlines():
        match = re.match(r'([\w-]+)((?:;(?:"[^"]*"|[^":])*)?):(.*)', line)
        # Some programs write a line for what an event doesn't have, such as "RRULE:".
        if not match or not match[3].strip():
            continue
        key, parameters, value = match[1].upper(), match[2], match[3]
        if key == "BEGIN":
            stack.append((value.upper(), {}))
        elif key == "END" and stack:
            kind, properties = stack.pop()
            is_whole = not stack
            if kind == "VEVENT":
                events.append(properties)
        elif stack:
            zone = re.search(r';TZID="?([^";]+)', parameters, re.IGNORECASE)
            stack[-1][1].setdefault(key, []).append((zone and zone[1], value))
            if key == "X-WR-CALNAME" and len(stack) == 1:
                name = plain_text(value)
    # Such as a file that another machine is still sending, or the page of a login that was saved in its place.
    if stack or not is_whole:
        raise ValueError("no whole calendar")
    return events, name


def plain_text(value):
    return re.sub(r"\\(.)", lambda match: "\n" if match[1] in "nN" else match[1], value).strip()


def read_moment(zone, value):
    """A date for a whole day, else a time in its own zone; without one it is the household's."""
    if len(value) == 8:
        return datetime.strptime(value, "%Y%m%d").date()
    moment = datetime.strptime(value.rstrip("Z"), "%Y%m%dT%H%M%S")
    if value.endswith("Z"):
        return moment.replace(tzinfo=timezone.utc)
    try:
        return moment.replace(tzinfo=ZoneInfo(zone)) if zone else moment
    except (KeyError, ValueError, OSError):  # A name of the program that wrote the file.
        return moment


def moments(event, key):
    return [read_moment(zone, part) for zone, value in event.get(key, []) for part in value.split(",")]


def text_of(event, key):
    return plain_text(event[key][0][1]) if key in event else ""


def duration(event, start):
    """A whole day may be said to end on itself."""
    return max(given_duration(event, start), timedelta(0 if isinstance(start, datetime) else 1))


def given_duration(event, start):
    ends = moments(event, "DTEND")
    if ends:
        return ends[0] - start
    if "DURATION" in event:
        parts = re.findall(r"(\d+)([WDHMS])", event["DURATION"][0][1])
        units = {"W": "weeks", "D": "days", "H": "hours", "M": "minutes", "S": "seconds"}
        return timedelta(**{units[unit]: int(number) for number, unit in parts})
    return timedelta(0)


def nth(days, place):
    """The day at a place, counted from 1, or from the end when negative; none where there are too few."""
    return days[place - 1 : place] if place > 0 else days[place:][:1] if len(days) >= -place else []


def month_days(year, month, rule, usual_day):
    """The days of a month that a rule names, by number or as "first Monday"."""
    first = date(year, month, 1)
    length = ((first + timedelta(days=31)).replace(day=1) - first).days
    if "BYMONTHDAY" in rule:
        numbers = [int(number) for number in rule["BYMONTHDAY"].split(",")]
        days = [number if number > 0 else length + 1 + number for number in numbers]
    elif "BYDAY" in rule:
        days = []
        for ordinal, weekday in re.findall(r"([+-]?\d*)([A-Z]{2})", rule["BYDAY"]):
            offset = (WEEKDAYS.index(weekday) - first.weekday()) % 7
            fitting = list(range(1 + offset, length + 1, 7))
            days += nth(fitting, int(ordinal)) if ordinal else fitting
    else:
        days = [usual_day]
    days = sorted({day for day in days if 1 <= day <= length})
    if "BYSETPOS" in rule:
        days = nth(days, int(rule["BYSETPOS"]))
    return [date(year, month, day) for day in days]


def rule_days(first, rule, until):
    """The days of a repeated event, in their order."""
    by_weekday = [WEEKDAYS.index(name[-2:]) for name in rule["BYDAY"].split(",")] if "BYDAY" in rule else []
    months = [int(number) for number in rule["BYMONTH"].split(",")] if "BYMONTH" in rule else []
    for period in count(0, max(1, int(rule.get("INTERVAL", 1)))):
        if rule["FREQ"] == "DAILY":
            begin = first + timedelta(days=period)
            days = [begin] if not by_weekday or begin.weekday() in by_weekday else []
        elif rule["FREQ"] == "WEEKLY":
            week_start = WEEKDAYS.index(rule.get("WKST", "MO"))
            begin = first - timedelta(days=(first.weekday() - week_start) % 7) + timedelta(weeks=period)
            wanted = by_weekday or [first.weekday()]
            days = [day for day in (begin + timedelta(days=n) for n in range(7)) if day.weekday() in wanted]
        elif rule["FREQ"] == "MONTHLY":
            month = first.month - 1 + period
            begin = date(first.year + month // 12, month % 12 + 1, 1)
            days = month_days(begin.year, begin.month, rule, first.day)
        elif rule["FREQ"] == "YEARLY":
            begin = date(first.year + period, 1, 1)
            in_year = sorted(months) or [first.month]
            days = [day for month in in_year for day in month_days(begin.year, month, rule, first.day)]
        else:
            raise ValueError("unknown repetition " + rule["FREQ"])
        if begin > until:
            return
        yield from (day for day in days if first <= day <= until and (not months or day.month in months))


def at_day(start, day):
    return datetime.combine(day, start.timetz()) if isinstance(start, datetime) else day


def starts(event, until):
    """When an event takes place, up to a day."""
    start = moments(event, "DTSTART")[0]
    if "RRULE" not in event:
        return [start, *moments(event, "RDATE")]
    rule = dict(part.split("=", 1) for part in event["RRULE"][0][1].upper().split(";") if part)
    last = read_moment(None, rule["UNTIL"]) if "UNTIL" in rule else None
    found = []
    for number, day in enumerate(rule_days(as_day(start), rule, until), 1):
        moment = at_day(start, day)
        if number > int(rule.get("COUNT", number)) or (last and is_after(moment, last)):
            break
        found.append(moment)
    return found + moments(event, "RDATE")


def as_day(moment):
    return moment.date() if isinstance(moment, datetime) else moment


def is_after(moment, last):
    last = in_series(moment, last)
    if isinstance(last, datetime):
        return moment.astimezone() > last.astimezone()
    return as_day(moment) > last


def in_series(start, moment):
    """What a moment means to a series: where that is of whole days, Outlook names a day by its midnight."""
    if isinstance(start, datetime) or not isinstance(moment, datetime):
        return moment
    if moment.tzinfo == timezone.utc and moment.strftime("%M%S") in ("0000", "3000", "4500"):
        moment += timedelta(hours=FARTHEST_EAST)
    return moment.date()


def local_text(moment):
    """A day, or a time as the household's clock shows it."""
    return moment.astimezone().isoformat() if isinstance(moment, datetime) else moment.isoformat()


def read_calendar(path, today, _left_out):
    events, name = read_components(read_text(path))
    since, until = today - timedelta(weeks=WEEKS_BEHIND), today + timedelta(weeks=WEEKS_AHEAD)
    calendar = name or path.stem
    # One occurrence of a series that was changed stands in the file as an event of its own.
    changed = defaultdict(list)
    for event in events:
        changed[uid(event)] += moments(event, "RECURRENCE-ID")
    entries = []
    for event in events:
        if "DTSTART" not in event or text_of(event, "STATUS").upper() == "CANCELLED":
            continue
        first = moments(event, "DTSTART")[0]
        length = duration(event, first)
        others = [] if "RECURRENCE-ID" in event else changed[uid(event)]
        left_out = {local_text(in_series(first, moment)) for moment in moments(event, "EXDATE") + others}
        for start in starts(event, until):
            key = local_text(start)
            if key in left_out or as_day(start + length) < since or as_day(start) > until:
                continue
            entries.append(
                {
                    "id": short_id(calendar, uid(event), key),
                    "title": text_of(event, "SUMMARY"),
                    "start": key,
                    "end": local_text(start + length),
                    "calendar": calendar,
                }
            )
    return entries


def uid(event):
    return text_of(event, "UID") or text_of(event, "SUMMARY")


# --- requests and orders -----------------------------------------------------


def read_requests(path, _today, _left_out):
    names = []
    for line in read_text(path).splitlines():
        match = re.match(r"\s*(?:[-*+]\s+)?(?:\[(.)\]\s*)?(.*?)\s*$", line)
        if match[2] and not match[2].startswith("#") and match[1] not in ("x", "X"):
            names.append(match[2])
    return [{"id": short_id(name.lower()), "name": name} for name in names]


AMOUNTS = ["price", "total", "refund"]

# Such as "Fr. 1.95", "1'234.50", "1.234,50 €" and "12.-".
AMOUNT = re.compile(
    r"(?P<before>[^\d()%/—]*)"
    r"(?P<whole>\d{1,12}|\d{1,3}(?P<gap>[.,'’\s])\d{3}(?:(?P=gap)\d{3}){0,2})"
    r"(?:(?!(?P=gap))(?P<point>[.,])(?:(?P<part>\d+)|[−–—-]+))?"
    r"(?:[^\W\d_]\.?|[^\w.,'’()%/−–—-])*"
)
# Such as "85p", "99 ct" and "50 Rp."; "£1.95p" is meant otherwise.
IN_CENTS = re.compile(r"(?:\D*[^\d.,])?\d+\s*(?:p|pence|cts?|cents?|¢|rp|rappen)\.?\)?", re.IGNORECASE)
# Such as "1,5 kg", "2x" and "2 × 500 g".
QUANTITY = re.compile(r"(?:[x×]\s*)?(\d+[.,]?\d*|[.,]\d+)(?:\s*[^\W\d_].*|\s*×.*)?", re.IGNORECASE)


def points_in(texts):
    """What stands before the cents."""
    return {point for text in texts for point in re.findall(r"[.,](?=\d\d?(?!\d))", text)}


def cents(text, points):
    if not re.search(r"\d", text):
        return None
    # ".50" and "(3.50)", as accountants write what they subtract.
    match = AMOUNT.fullmatch(re.sub(r"(?<!\w)(?=[.,]\d)", "0", re.sub(r"^\((.+)\)$", r"-\1", text)))
    if not match:
        raise ValueError("amount " + text)
    whole, part = re.sub(r"\D", "", match["whole"]), match["part"] or "0"
    # "1,234" is a little more than one, or than a thousand: the other amounts of the list tell.
    if re.fullmatch(r"[1-9]\d{0,2}[.,]\d{3}", f"{match['whole']}{match['point']}{part}"):
        if len(points) != 1:
            raise ValueError("amount " + text)
        if match["point"] not in points:
            whole, part = whole + part, "0"
    amount = Decimal(f"{whole}.{part}")
    # Not the one in "US-$".
    is_negative = re.search(r"^\s*[−–-]|[−–-]\s*$", match["before"])
    amount *= 1 if IN_CENTS.fullmatch(text) else 100
    return round(-amount if is_negative else amount)


# "3/4/2024" is a day of March or of April: the other days of the list tell.
DAYS = ["%Y-%m-%d", "%Y%m%d", "%Y/%m/%d", "%d.%m.%Y", "%d.%m.%y"]
MONTH_OR_DAY_FIRST = [["%m/%d/%Y", "%m/%d/%y", "%m-%d-%Y"], ["%d/%m/%Y", "%d/%m/%y", "%d-%m-%Y"]]


def meanings(text, formats):
    """The days that a text can stand for; a time may follow."""
    days = set()
    for each in formats:
        try:
            days.add(datetime.strptime(re.split("[ T]", text)[0], each).date())
        except ValueError:
            pass
    return days


def day_formats(texts):
    fitting = [sum(bool(meanings(text, each)) for text in texts) for each in MONTH_OR_DAY_FIRST]
    return sum((each for each, fit in zip(MONTH_OR_DAY_FIRST, fitting) if fit == max(fitting)), DAYS)


def read_rows(path):
    """Each by its headings. What goes beyond them has the key None."""
    lines = [line for line in read_text(path).splitlines() if line.strip(" ,;\t")]
    if not lines:
        return []
    separator = max(",;\t", key=lines[0].count)
    cells = [[cell.strip() for cell in row] for row in csv.reader(lines, delimiter=separator)]
    headings = [heading.lower() for heading in cells[0]]
    missing = [""] * len(headings)
    return [{**dict(zip(headings, row + missing)), None: row[len(headings) :]} for row in cells[1:]]


def read_row(row, formats, points, evidence):
    """The order that a row belongs to, with the row's item."""
    if any(row[None]):
        raise ValueError("more cells than headings")
    (day,) = meanings(row["date"], formats)
    match = QUANTITY.fullmatch(row.get("quantity") or "1")
    if not match:
        raise ValueError("quantity " + row["quantity"])
    quantity = float(match[1].replace(",", "."))
    price, total, refund = (cents(row.get(key, ""), points) for key in AMOUNTS)
    return {
        "id": row["order"],
        "merchant": row["merchant"],
        "date": day.isoformat(),
        "kind": row.get("kind"),
        "status": row.get("status"),
        "totalCents": total,
        "refundCents": refund,
        "evidence": evidence,
        "items": [{"name": row["item"], "quantity": quantity, "priceCents": price}] if row.get("item") else [],
    }


def read_orders(path, _today, left_out):
    rows = read_rows(path)
    formats = day_formats({row["date"] for row in rows})
    points = points_in(row.get(key, "") for row in rows for key in AMOUNTS)
    orders, read = {}, 0
    for row in rows:
        try:
            order = read_row(row, formats, points, "orders/" + path.name)
        except ValueError:
            continue
        read += 1
        known = orders.setdefault((order["merchant"], order["id"]), order)
        if known is not order:
            known["items"] += order["items"]
            # What is said of the whole order may stand in any row: its total in the last one, as on a receipt.
            for key in ["kind", "status", "totalCents", "refundCents"]:
                if not known[key] and order[key] is not None:
                    known[key] = order[key]
    if rows and not orders:
        raise ValueError("no row can be read")
    if read < len(rows):
        left_out.append(f"{len(rows) - read} in {path.name}")
    for order in orders.values():
        order["kind"] = order["kind"] or "merchandise"
        order["status"] = order["status"] or "delivered"
    return list(orders.values())


# --- the whole ---------------------------------------------------------------


def read_text(path):
    """Programs save texts in Unicode, or as Windows does."""
    if path.read_bytes().startswith((codecs.BOM_UTF16_LE, codecs.BOM_UTF16_BE)):
        return path.read_text(encoding="utf-16")
    try:
        return path.read_text(encoding="utf-8-sig")
    except UnicodeDecodeError:
        return path.read_text(encoding="cp1252")


def short_id(*parts):
    return hashlib.sha256("\n".join(parts).encode()).hexdigest()[:24]


SOURCES = {
    "calendar": (read_calendar, {".ics"}, lambda entry: (entry["start"], entry["title"], entry["id"])),
    "reminders": (read_requests, {".txt", ".md"}, None),
    "orders": (read_orders, {".csv"}, lambda order: (order["date"], order["merchant"], order["id"])),
}


def collect(hub, today):
    if not any((hub / name).is_dir() for name in SOURCES):
        sys.exit("The folder has none of these: " + ", ".join(SOURCES))
    now = datetime.now(timezone.utc).isoformat(timespec="seconds")
    result = {"capturedAt": now, "lastSuccess": {}, "failed": [], "coverage": [], "calendars": {}}
    for name, (read, endings, order) in SOURCES.items():
        files = sorted(path for path in (hub / name).rglob("*") if path.suffix.lower() in endings)
        entries, unreadable, left_out = {}, [], []
        for path in files:
            calendar = None
            try:
                # The same entry may stand in two files.
                for entry in read(path, today, left_out):
                    entries[entry["id"], entry.get("merchant")] = entry
                    calendar = entry.get("calendar")
                calendar = calendar or ""
            except Exception as error:  # Whatever is wrong with one file, the others still count.
                print(f"{path}: {error!r}", file=sys.stderr)
                unreadable.append(path.name)
            if name == "calendar":
                result["calendars"][path.relative_to(hub).as_posix()] = calendar
        result[name] = sorted(entries.values(), key=order) if order else list(entries.values())
        read_files = len(files) - len(unreadable)
        unit = "file" if read_files == 1 else "files"
        result["coverage"].append(f"{name.capitalize()}: {len(entries)} from {read_files} {unit}")
        if left_out:
            result["coverage"].append(f"{name.capitalize()}, rows left out: {', '.join(left_out)}")
        if unreadable:
            result["failed"].append(name)
            result["coverage"].append(f"{name.capitalize()}, not readable: {', '.join(unreadable)}")
        elif files:
            result["lastSuccess"][name] = now
    return result


def main():
    as_written = argparse.RawDescriptionHelpFormatter
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=as_written)
    parser.add_argument("--hub", type=Path, required=True, metavar="FOLDER")
    sources = collect(parser.parse_args().hub, date.today())
    sys.stdout.buffer.write(json.dumps(sources, ensure_ascii=False).encode(errors="replace"))


if __name__ == "__main__":
    main()
