import { deleteUserProfilePicture, saveUserProfilePicture } from '@/core/endpoints/people'
import { DELETING, useOperation } from '../frame/useSave'

/** The base64 part of a picture's data URL, which is what the server takes. */
export function pictureData(address: string) {
  return address.slice(address.indexOf(',') + 1)
}

/**
 * Saves or removes the profile picture of the signed-in user, or of the contact `userid`. Both
 * functions resolve with whether they succeeded.
 */
export function useStoredPicture(onChanged: (picture: string) => void, userid?: number) {
  return {
    save: useOperation('mobile.update-profile-fail', async (picture: string) => {
      await saveUserProfilePicture(pictureData(picture), userid)
      onChanged(picture)
    }),
    remove: useOperation(
      'common.delete-profile-fail',
      async () => {
        await deleteUserProfilePicture(userid)
        onChanged('')
      },
      DELETING,
    ),
  }
}
