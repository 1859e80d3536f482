import { Capacitor } from '@capacitor/core'

/** Whether the page runs inside the phone app, where its own address names no restaurant. */
export function enAppNativa(): boolean {
  return Capacitor.isNativePlatform()
}
