import type { Component } from 'vue'
import { fetchSignedInParts, type SignedInParts } from '../start-up/fetchSignedInParts'

/** A signed-in page, by the name of its component. */
export function page(name: keyof SignedInParts['pageFiles']) {
  return async () => (await fetchSignedInParts()).pageFiles[name]() as Promise<Component>
}

/** A lazily loaded route guard, by its name in `pageGuards`. */
export function guard(name: keyof SignedInParts['pageGuards']) {
  return async () => (await fetchSignedInParts()).pageGuards[name]()
}
