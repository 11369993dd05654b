"""Rows in and rows out, for what is kept as a function."""

import json
import math
import os


def input():
    """What the function was given: `rows`, a list of dicts, and `args`. Empty outside of one."""
    path = os.environ.get("LAB_IN")
    if not path:
        return {"rows": [], "args": {}}
    with open(path, encoding="utf-8") as file:
        return json.load(file)


def output(rows):
    """Gives rows back: a list of dicts, or a table of pandas or polars. Printed outside of a function."""
    text = json.dumps(plain(rows), ensure_ascii=False)
    path = os.environ.get("LAB_OUT")
    if not path:
        print(text)
        return
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)


def plain(value):
    """As JSON has it: no NaN, no numbers and tables of other libraries."""
    if value is None or isinstance(value, (str, bool, int)):
        return value
    if isinstance(value, float):
        return value if math.isfinite(value) else None
    if isinstance(value, dict):
        return {str(name): plain(one) for name, one in value.items()}
    if isinstance(value, (list, tuple, set)):
        return [plain(one) for one in value]
    if hasattr(value, "to_dicts"):
        return plain(value.to_dicts())
    if hasattr(value, "columns") and hasattr(value, "to_dict"):
        return plain(value.to_dict("records"))
    if hasattr(value, "tolist"):
        return plain(value.tolist())
    return str(value)
