// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SelectorVideoFondo } from '@/builder/videos/SelectorVideoFondo.tsx'
import { PESO_MAXIMO_VIDEO, subirVideoFondo } from '@/builder/videos/videosSitio.ts'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { avisar } from '@/ui/avisos.tsx'

// Vitest lifts these calls above the imports, so the modules under test receive the fakes. The
// token gets its value in `beforeEach`.
vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: vi.fn() }))
vi.mock('@/ui/avisos.tsx', () => ({ avisar: { exito: vi.fn(), error: vi.fn() } }))

/**
 * The second test also passes this as `valor` and expects "Listo", so it must keep a form that
 * `fuentesVideo` accepts.
 */
const url = `/medios/${'0'.repeat(36)}/abcdefghij/1080.mp4`
const enProceso = { id: 'v1', nombre: 'Trompo', estado: 'procesando', progreso: 40, pesos: {} }

/** What the upload is answered with. */
let respuesta: { status: number; texto: string }
let envios: EnvioFingido[]

/**
 * Takes the place of the browser's request and records what `subirVideoFondo` sends. `upload` has
 * to be an object because a progress handler is set on it; no progress is reported here.
 */
class EnvioFingido {
  direccion = ''
  cabeceras: Record<string, string> = {}
  upload = {}
  onload = () => {}
  onerror = () => {}
  status = 0
  responseText = ''
  open(_: string, direccion: string) {
    this.direccion = direccion
  }
  setRequestHeader(nombre: string, valor: string) {
    this.cabeceras[nombre] = valor
  }
  send() {
    envios.push(this)
    this.status = respuesta.status
    this.responseText = respuesta.texto
    // Status 0 stands for a broken line. The handlers are set before `send`, and the microtask
    // runs the chosen one after `send` has returned, as a real answer would come.
    queueMicrotask(respuesta.status ? this.onload : this.onerror)
  }
}

beforeEach(() => {
  envios = []
  respuesta = { status: 200, texto: JSON.stringify(enProceso) }
  vi.mocked(tokenDeSesion).mockResolvedValue('llave')
  vi.stubGlobal('XMLHttpRequest', EnvioFingido)
  // The upload is answered with `procesando` and the first question afterwards with `listo`, so
  // `esperarVideo` returns without its pause of two seconds.
  vi.stubGlobal('fetch', async () => Response.json({ ...enProceso, estado: 'listo', url }))
})
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
  vi.unstubAllGlobals()
})

/**
 * An own `size` hides the inherited one, which gives a file of 95 MB without filling memory.
 */
function archivo(bytes: number, nombre = 'trompo.mov', type = ''): File {
  return Object.defineProperty(new File([], nombre, { type }), 'size', { value: bytes })
}

/** Chooses a file, whose player then finds out how long it is. */
function elegir(elegido: File, segundos: number): void {
  fireEvent.change(screen.getByLabelText('Video de fondo', { selector: 'input' }), {
    target: { files: [elegido] },
  })
  const video = screen.queryByLabelText('Vista previa del video')
  // A file that was refused for its size opens no player.
  if (!video) return
  // The length has to be there before the event, since the handler reads it from the element.
  Object.defineProperty(video, 'duration', { value: segundos })
  fireEvent.durationChange(video)
}

test('of a long video a part is chosen, and it arrives although its field has gone', async () => {
  const onElegir = vi.fn()
  const campo = <SelectorVideoFondo valor="otra cosa" onElegir={onElegir} lugar="hero-1:fondo_video" />
  const { unmount } = render(campo)
  expect(screen.getByText('Sin video')).toBeTruthy()
  expect(screen.queryByText('Quitar')).toBeNull()

  // One byte too many is refused, and the next file, exactly at the limit, goes on to the dialog.
  elegir(archivo(PESO_MAXIMO_VIDEO + 1), 65)
  expect(avisar.error).toHaveBeenCalledWith('El video pesa más de 95 MB.')
  elegir(archivo(PESO_MAXIMO_VIDEO, `${'x'.repeat(100)}.mov`), 65)
  const tramo = screen.getByRole<HTMLInputElement>('slider', { name: 'Inicio del tramo' })
  // The last start that leaves a full part: 65 - 20 = 45.
  expect(tramo.max).toBe('45')
  fireEvent.change(tramo, { target: { value: '45' } })
  expect(screen.getByText('termina en 65 s')).toBeTruthy()
  fireEvent.click(screen.getByText('Subir y optimizar'))
  // Nothing is awaited since the click, so the upload is still under way. The second mount finds
  // it by `lugar` and keeps its buttons disabled.
  unmount()
  const otraVez = render(campo)
  expect(screen.getByText<HTMLButtonElement>('Mis videos').disabled).toBe(true)
  otraVez.unmount()

  await vi.waitFor(() => expect(onElegir).toHaveBeenCalledExactlyOnceWith(url))
  expect(avisar.exito).toHaveBeenCalledWith('Video optimizado y listo.')
  // The name has 104 characters and is cut to 80, which drops its ending too.
  expect(envios[0]?.direccion).toMatch(new RegExp(`/api/medios/videos\\?inicio=45&nombre=${'x'.repeat(80)}$`))
  // The file has no type, so `video/mp4` is sent in its place.
  expect(envios[0]?.cabeceras).toEqual({ authorization: 'Bearer llave', 'content-type': 'video/mp4' })
})

test('a short video is taken whole, and one that fails leaves the old one', async () => {
  const onElegir = vi.fn()
  render(<SelectorVideoFondo valor={url} onElegir={onElegir} />)
  vi.stubGlobal('fetch', async () => Response.json({ ...enProceso, estado: 'error', error: 'No se lee.' }))
  // 20.5 is the longest length that offers no choice, as the comparison is strict; the start sent
  // is then 0.
  elegir(archivo(9), 20.5)
  expect(screen.queryByRole('slider')).toBeNull()
  fireEvent.click(screen.getByText('Subir y optimizar'))
  await vi.waitFor(() => expect(avisar.error).toHaveBeenCalledWith('No se lee.'))
  expect(envios[0]?.direccion).toContain('inicio=0&')
  expect(onElegir).not.toHaveBeenCalled()
  // The badge is hidden during an upload. Its return shows that the progress was cleared and the
  // old video kept.
  expect(await screen.findByText('Listo')).toBeTruthy()
})

// A body that is not JSON counts as an empty answer, so the message comes from the status. Where
// the service names its error, that text wins.
test.each([
  [{ status: 413, texto: '<html>' }, 'El servidor no recibe videos de este tamaño. Avisa a soporte.'],
  [{ status: 502, texto: '' }, 'No se pudo subir (error 502).'],
  [{ status: 415, texto: '{"error":"No es un video."}' }, 'No es un video.'],
  [{ status: 0, texto: '' }, 'Se cortó la conexión al subir el video.'],
])('an upload answered with %o says: %s', async (dada, mensaje) => {
  respuesta = dada
  await expect(subirVideoFondo(archivo(9), 0, () => {})).rejects.toThrow(mensaje)
})

test('nobody uploads without a session', async () => {
  vi.mocked(tokenDeSesion).mockResolvedValue(null)
  await expect(subirVideoFondo(archivo(9), 0, () => {})).rejects.toThrow('Tu sesión expiró. Vuelve a entrar.')
})
