import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { isLoginRequired } from '@/core/server/transport'
import { onSignInOrOut, signedInPerson } from '@/session/onOtherPerson'
import type { AlertButton } from '../dialogs/alertButton'

export const LOADING_TYPES = {
  SPINNER: 'spinner',
  LOGIN: 'login',
  VALIDATING: 'validating',
} as const
export type LoadingType = (typeof LOADING_TYPES)[keyof typeof LOADING_TYPES]

/** A failure that a person has to decide about. Its texts are already in their language. */
export interface OperationError {
  title: string
  /** Its message is shown. */
  errorObj: unknown
  buttons: (AlertButton & { action?: () => void })[]
}

/** Blocks the screen while something runs that must not be disturbed, and tells what failed. */
export const useOperationHandlerStore = defineStore('operation-handler', () => {
  /** Started and not yet finished. */
  const currentOperations = ref(new Set<string>())
  const loadingType = ref<LoadingType>(LOADING_TYPES.SPINNER)
  const loadingMessage = ref<string>()
  /** The first failure, kept until the user answers its dialog. */
  const error = shallowRef<OperationError>()

  const isError = computed(() => !!error.value)
  const isBusy = computed(() => !isError.value && currentOperations.value.size > 0)

  /** `operation` is any name; pass the same one to `successOperation`. */
  function startOperation(operation: string, type?: LoadingType, message?: string) {
    if (isError.value) return
    currentOperations.value.add(operation)
    loadingType.value = type ?? loadingType.value
    loadingMessage.value = message
  }

  function successOperation(operation: string) {
    currentOperations.value.delete(operation)
  }

  function failOperation(failure: OperationError) {
    // The request was cancelled by the sign-out: don't show an error on the sign-in page.
    if (isLoginRequired(failure.errorObj) && !signedInPerson()) return
    error.value ??= failure
  }

  /** Clears the error and the list of running operations. */
  function errorRecoveryOperation() {
    error.value = undefined
    currentOperations.value.clear()
  }
  onSignInOrOut(errorRecoveryOperation)

  return {
    isBusy,
    isError,
    error,
    loadingType,
    loadingMessage,
    startOperation,
    successOperation,
    failOperation,
    errorRecoveryOperation,
  }
})
