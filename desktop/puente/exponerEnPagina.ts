// Runs in the page's own world, before its scripts. The bridge, in the world next to it, says what to put there.

declare const CLAVE: string

interface Expuesto {
  readonly datos: Readonly<Record<string, unknown>>
  readonly operaciones: readonly string[]
}

type Respuesta = { readonly id: number; readonly valor?: unknown; readonly error?: string }

window.addEventListener(
  CLAVE,
  (evento) => {
    const { data, ports } = evento as MessageEvent<Expuesto>
    const puerto = ports[0]
    if (!puerto) return
    // Taken before the page runs, which may put something else in the place of what browsers bring along.
    const enviar = puerto.postMessage.bind(puerto)
    const esperan = new Map<
      number,
      { resolver: (valor: unknown) => void; rechazar: (causa: Error) => void }
    >()
    let ultima = 0
    puerto.onmessage = ({ data: { id, valor, error } }: MessageEvent<Respuesta>) => {
      const espera = esperan.get(id)
      esperan.delete(id)
      if (error === undefined) espera?.resolver(valor)
      else espera?.rechazar(new Error(error))
    }
    const operacion =
      (nombre: string) =>
      (...argumentos: readonly unknown[]) =>
        new Promise((resolver, rechazar) => {
          ultima += 1
          enviar({ id: ultima, nombre, argumentos })
          esperan.set(ultima, { resolver, rechazar })
        })
    const operaciones = data.operaciones.map((nombre) => [nombre, Object.freeze(operacion(nombre))])
    const objeto = Object.freeze({ ...data.datos, ...Object.fromEntries(operaciones) })
    Object.defineProperty(window, 'tavrixCaja', { value: objeto, enumerable: true })
  },
  { once: true },
)
