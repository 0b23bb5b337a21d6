/**
 * Settings that a person and the organisation both have; the person's win. Masks and numbers may
 * come as text.
 */
interface WorkingTimeSettings {
  /** Hours, minutes and seconds: "08:00:00". */
  startofday?: string
  endofday?: string
  /** Weekday bits, Sunday 1 to Saturday 64. */
  workingdays?: number | string
  /** Minutes of a time step. */
  timeintervalresolution?: number | string
}

/** A boolean as servers send it: a boolean, a number, or either as a string. */
export type WireSwitch = boolean | number | string | null

export interface UserSettings extends WorkingTimeSettings {
  timezone?: string
  workfromhome?: WireSwitch
  allowcolleaguestofindme?: WireSwitch
  /** The preferred building's id. */
  workingoffice?: string | null
  displaydevicecalendar?: boolean | '0' | '1'
  hybridstatus?: boolean | number | string
  /** These two only where the server is connected to people's calendars. */
  exchangeallowavailability?: WireSwitch
  exchangecanaccesscalendar?: WireSwitch
}

export interface ClientSettings extends WorkingTimeSettings {
  attendeesshouldconfirmattendance?: number | string
  attendeescanenrol?: number | string
  allowattendeestocheckin?: number | string
  allowattendeestocheckout?: number | string
  /** Metres. */
  checkinradius?: number | string
  advancebookingwindowinyears?: number
  passwordcomplexity?: number
  passwordminlength?: number
  alwaysusesso?: boolean | number | string
  /** "0": people choose, "1": everyone, "2": nobody can be found by colleagues. */
  allowcolleaguestofindmeflagoption?: '0' | '1' | '2'
  /** The most members that a group may have; no limit without it. */
  collabgrouppersonalmax?: number | string
}

/** The request body for saving a user's settings. */
export interface UserSettingsUpdate {
  usersettings: {
    timezone?: string
    startofday?: string
    endofday?: string
    workingdays: number[]
    timeintervalresolution: number
    usersname?: string
    newpassword: string
    confirmpassword: string
    emails?: { email: string }[]
    profilepic: string
    phones?: { number: string }[]
    allowcolleaguestofindme: boolean
    displaydevicecalendar: boolean
    username?: string
    workfromhome: boolean
    workingoffice?: number | string | null
    exchangeallowavailability?: WireSwitch
    exchangecanaccesscalendar?: WireSwitch
  }
  timezone?: string
  language?: string
}
