/** A person's preferences as the server keeps them. */
export interface StoredProfile {
  /** The version that a save is based on. */
  profile_hash: string
  /** JSON text. */
  profile_value: string
}
