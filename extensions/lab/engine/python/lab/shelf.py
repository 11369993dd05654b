"""What lies on the shelves that all experiments share. Use it by its path: nothing is copied."""

import json
import os


def model(name):
    """A model's card. Its `path` is that of the weights, else of the model's folder."""
    folder = _folder("models", name)
    card = _read(folder, "card.json")
    path = card.get("path") or ""
    # What was pulled lies in the cache, beside the models' folders.
    base = os.path.dirname(folder) if path and card.get("kind") == "pulled" else folder
    return {**card, "path": os.path.join(base, path).rstrip("/")}


def data(name):
    """The path of a table, or of a dataset's folder."""
    folder = _folder("data", name)
    return os.path.join(folder, _read(folder, "origin.json").get("file") or "").rstrip("/")


def _folder(shelf, name):
    folder = os.path.join(os.environ["LAB_SHELVES"], shelf, name)
    if os.path.isdir(folder):
        return folder
    raise FileNotFoundError(f"There is no {name} on the {shelf} shelf.")


def _read(folder, name):
    try:
        with open(os.path.join(folder, name), encoding="utf-8") as file:
            return json.load(file)
    except FileNotFoundError:
        return {}
