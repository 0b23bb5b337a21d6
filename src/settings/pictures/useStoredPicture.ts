import { deleteUserProfilePicture, saveUserProfilePicture } from '@/core/endpoints/people'
import { DELETING, useOperation } from '../frame/useSave'

/** What the server takes of a picture's data address. */
export function pictureData(address: string) {
  return address.slice(address.indexOf(',') + 1)
}

/**
 * Changes the picture that the server keeps of the signed-in person, or of one they look after. The
 * answer of both is whether it was done.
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
