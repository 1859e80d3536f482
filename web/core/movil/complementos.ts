import { Capacitor, registerPlugin } from '@capacitor/core'

// The parts of the phone's shell that the client calls. Fetched only inside the phone app.

interface AppDelTelefono {
  getLaunchUrl(): Promise<{ url: string } | undefined>
  addListener(evento: 'appUrlOpen', oyente: (enlace: { url: string }) => void): Promise<unknown>
}

interface BarraDeEstado {
  setStyle(opciones: { style: 'DARK' | 'LIGHT' }): Promise<void>
  setBackgroundColor(opciones: { color: string }): Promise<void>
}

interface PantallaDeArranque {
  hide(): Promise<void>
}

interface Vibracion {
  impact(opciones: { style: 'LIGHT' | 'MEDIUM' | 'HEAVY' }): Promise<void>
  notification(opciones: { type: 'SUCCESS' }): Promise<void>
}

interface PosicionDelTelefono {
  readonly latitude: number
  readonly longitude: number
}

/** Goes on while another app is in front, and shows a notice for as long. */
interface UbicacionDelTelefono {
  addWatcher(
    opciones: {
      backgroundTitle: string
      backgroundMessage: string
      requestPermissions: boolean
      stale: boolean
      distanceFilter: number
    },
    oyente: (posicion?: PosicionDelTelefono, error?: { code?: string; message: string }) => void,
  ): Promise<string>
  removeWatcher(opciones: { id: string }): Promise<void>
}

type PermisoDeAvisos = 'prompt' | 'prompt-with-rationale' | 'granted' | 'denied'

interface AvisosDelTelefono {
  checkPermissions(): Promise<{ receive: PermisoDeAvisos }>
  requestPermissions(): Promise<{ receive: PermisoDeAvisos }>
  register(): Promise<void>
  addListener(evento: 'registration', oyente: (registro: { value: string }) => void): Promise<unknown>
  addListener(evento: 'registrationError', oyente: (error: unknown) => void): Promise<unknown>
  addListener(
    evento: 'pushNotificationActionPerformed',
    oyente: (toque: { notification: { data?: { url?: unknown } } }) => void,
  ): Promise<unknown>
}

export const plataforma = Capacitor.getPlatform()
export const esAndroid = plataforma === 'android'
export const app = registerPlugin<AppDelTelefono>('App')
export const barraDeEstado = registerPlugin<BarraDeEstado>('StatusBar')
export const pantallaDeArranque = registerPlugin<PantallaDeArranque>('SplashScreen')
export const vibracion = registerPlugin<Vibracion>('Haptics')
export const ubicacion = registerPlugin<UbicacionDelTelefono>('BackgroundGeolocation')
export const avisos = registerPlugin<AvisosDelTelefono>('PushNotifications')
