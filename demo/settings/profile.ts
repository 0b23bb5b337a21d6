import type { Endpoints } from '../endpoint'

/** A short hash, by which the client detects that its copy of the profile is out of date. */
export function hashOf(text: string) {
  let hash = 0x811c9dc5
  for (const character of text) {
    hash = Math.imul(hash ^ (character.codePointAt(0) ?? 0), 0x01000193)
  }
  return (hash >>> 0).toString(16).padStart(8, '0')
}

/** The preferences that the client keeps for a person. */
export const profileEndpoints: Endpoints = {
  'Services/UsersWS.svc/GetUserProfile': ({ me }) => describe(me.profile),
  'Services/UsersWS.svc/SaveUserProfile': ({ me, body }) => {
    // Refuse a save based on a stale copy, which would undo the last change.
    if (body.text('profile_hash') !== hashOf(me.profile)) {
      return Response.json(
        {
          type: 'VX3.ConflictException',
          message: 'These preferences were changed on another device.',
          ...describe(me.profile),
        },
        { status: 409 },
      )
    }
    me.profile = body.text('profile_value')
    return describe(me.profile)
  },
}

function describe(profile: string) {
  return { profile_hash: hashOf(profile), profile_value: profile }
}
