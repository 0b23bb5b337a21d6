/** With the flag "g" a pattern remembers where it stopped: use them with `match`, not with `test`. */

export const emailValidatorRegex =
  /[a-z0-9!#$%&'*+/=?^_`{|}~-]+(?:\.[a-z0-9!#$%&'*+/=?^_`{|}~-]+)*@(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z0-9](?:[a-z0-9-]*[a-z0-9])?/g

/** A token of two or three parts, such as a JSON web token. */
export const tokenValidatorRegex = /^[A-Za-z0-9\-_=]+\.[A-Za-z0-9\-_=]+\.?[A-Za-z0-9\-_.+/=]*$/g

export const urlValidatorRegex =
  /[a-z0-9()?:/.@%_+~#=]{2,256}\.[a-z]{2,6}\b[-a-z0-9@:%_+.~#?&/=]*/gi
