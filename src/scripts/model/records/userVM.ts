import { getUserById, type Person } from '@/core/endpoints/people'
import { groupIdsOf, User } from '@/core/records/people/user'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import type { Callback } from '../callback'
import { postToService } from '../webServiceRequest'

/** The script API for loading users and groups. */
export function createUserVM() {
  const userVM = {
    async getUsersById(ids: number[], callback?: Callback) {
      const people = await getUserById(ids)
      const users = people.map((person) => new User({ ...person, groups: groupIdsOf(person) }))
      callback?.(users)
      return users
    },
    getGroups: (callback?: Callback) =>
      postToService(withToken(), 'UsersWS', 'GetGroups', callback),
    async loadLoginUsers(callback?: Callback) {
      const method = 'GetLoginUsersSettingsAndEmails'
      const people = (await postToService(withToken(), 'UsersWS', method)) as Person[]
      const users = people.map((person) => new User(person))
      callback?.(users)
      return users
    },
    get fn() {
      return userVM
    },
  }
  return userVM
}

function withToken() {
  return { token: useAuthkitStore().token }
}
