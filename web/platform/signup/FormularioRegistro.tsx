/*
 * Leads through the sign-up in two steps and sends it at the end. The typed data belong to the
 * parent and come back through onCambio; this component holds the step, the touched fields and
 * what the backend refused. Each submit goes through enviar, which in step one just tries to move
 * on and in step two checks everything before it calls crearRestaurante. A reply goes to onListo,
 * while a refusal is spread over the states that the two steps show.
 */
import { type ReactNode, type SubmitEvent, useEffect, useRef, useState } from 'react'
import { Link } from 'react-router'
import { crearRestaurante, type RespuestaRegistro } from '@/platform/signup/backendDelAlta.ts'
import { PasoCuenta } from '@/platform/signup/PasoCuenta.tsx'
import { PasoRestaurante } from '@/platform/signup/PasoRestaurante.tsx'
import { type Paso, PasosRegistro } from '@/platform/signup/PasosRegistro.tsx'
import {
  type CampoRevisado,
  type DatosRegistro,
  esDelPasoUno,
  revisarDatos,
} from '@/platform/signup/reglasRegistro.ts'
import { useDireccionWeb } from '@/platform/signup/useDireccionWeb.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface FormularioRegistroProps {
  readonly datos: DatosRegistro
  readonly onCambio: (cambios: Partial<DatosRegistro>) => void
  readonly onListo: (respuesta: RespuestaRegistro) => void
}

/**
 * A send with something missing marks all of these as touched, so that fields the person never
 * entered show their errors too.
 */
const TODOS: readonly CampoRevisado[] = ['nombre', 'dueno', 'telefono', 'email', 'password', 'terminos']

/** The two steps of the sign-up. A refusal leads back to the one that it is about. */
export function FormularioRegistro({ datos, onCambio, onListo }: FormularioRegistroProps) {
  const [paso, setPaso] = useState<Paso>(1)
  const [slugEditado, setSlugEditado] = useState(false)
  // Errors wait until a field is in this list, so that nobody is corrected during the first
  // typing. The same field may be in it several times, which does no harm to includes.
  const [tocados, setTocados] = useState<readonly CampoRevisado[]>([])
  const [error, setError] = useState<string | null>(null)
  // These are the backend's names, such as owner_name, and not those of CampoRevisado.
  const [rehusados, setRehusados] = useState<readonly string[]>([])
  const [correoOcupado, setCorreoOcupado] = useState(false)
  const direccion = useDireccionWeb(datos.slug, datos.nombre)
  const nombre = useRef<HTMLInputElement>(null)
  const slug = useRef<HTMLInputElement>(null)
  const dueno = useRef<HTMLInputElement>(null)

  // On a phone the way back would leave the page, with all that was typed.
  useCerrarConAtras(() => enviando || setPaso(1), paso === 2)

  const validos = revisarDatos(datos)
  // An address that is still undecided has null here and holds the person back just as a refused
  // one does.
  const pasoUnoListo = validos.nombre && direccion.estado.disponible === true
  const falta = (campo: CampoRevisado) => tocados.includes(campo) && !validos[campo]
  const tocar = (campo: CampoRevisado) => setTocados((previos) => [...previos, campo])

  // An effect, because the input of the new step exists only after the render. The other step is
  // not mounted, and its refs are null.
  useEffect(() => {
    const primero = paso === 1 ? nombre : dueno
    primero.current?.focus()
  }, [paso])

  // Serves both the submit of step one and a choice of step two in PasosRegistro, so neither gets
  // past an unfinished first step. If something is missing the focus goes to the name first, and
  // to the address once the name is valid.
  function continuar() {
    if (pasoUnoListo) return setPaso(2)
    tocar('nombre')
    const { revisando, disponible } = direccion.estado
    // A bad moment of the line has left it undecided: whoever wants to go on wants to know now.
    if (datos.slug && !revisando && disponible === null) direccion.revisar()
    const pendiente = validos.nombre ? slug : nombre
    pendiente.current?.focus()
  }

  const [enviando, enviar] = useTarea(async (evento: SubmitEvent<HTMLFormElement>) => {
    evento.preventDefault()
    // Taken now because React clears currentTarget once the handler has returned, and the timeout
    // below still needs the form.
    const formulario = evento.currentTarget
    if (enviando) return
    if (paso === 1) return continuar()
    // Step one is judged again, since the state of the address can still change while step two is
    // shown.
    if (!pasoUnoListo || !TODOS.every((campo) => validos[campo])) {
      // The aria-invalid marks appear with the render that this causes. That is why the search for
      // the first of them waits in a timeout.
      setTocados(TODOS)
      if (!pasoUnoListo) setPaso(1)
      // On a phone it may be out of sight, and the button would seem to do nothing.
      else setTimeout(() => formulario.querySelector<HTMLElement>('[aria-invalid=true]')?.focus())
      return
    }
    setError(null)
    setRehusados([])
    setCorreoOcupado(false)
    const resultado = await crearRestaurante(datos)
    if ('respuesta' in resultado) return onListo(resultado.respuesta)
    // The refusal may leave out any of these. A refused address without a reason, for instance, is
    // shown as "taken" and without suggestions.
    const { error, code, fields = [], reason = 'taken', suggestions = [] } = resultado.rechazo
    setError(error || 'No se pudo completar el registro')
    setRehusados(fields)
    setCorreoOcupado(code === 'email_exists')
    const sinDireccion = code === 'slug_unavailable'
    if (sinDireccion) {
      // Puts the backend's verdict in the place of the earlier one. pasoUnoListo turns false with
      // it, so the same address cannot be sent again as if it were free.
      direccion.fijar({ revisando: false, disponible: false, motivo: reason, sugerencias: suggestions })
    }
    // Refusals of other fields stay on step two, where their inputs are.
    if (sinDireccion || esDelPasoUno(fields)) setPaso(1)
  })

  // PasoCuenta has its own words and links for an email in use, so the general notice gives way to
  // them.
  const aviso = error && !correoOcupado && (
    <p
      id="error-registro"
      role="alert"
      className="rounded-lg bg-destructive/8 px-4 py-3 text-sm text-destructive"
    >
      {error}
    </p>
  )

  return (
    <form
      noValidate
      onSubmit={enviar}
      aria-describedby={aviso ? 'error-registro' : undefined}
      className="grid gap-7"
    >
      <h1 className="rotulo-chico text-3xl sm:text-4xl">Crea tu restaurante</h1>
      <PasosRegistro
        actual={paso}
        disabled={enviando}
        onElegir={(elegido) => (elegido === 1 ? setPaso(1) : continuar())}
      />
      {paso === 1 ? (
        <Campos leyenda="Paso 1 de 2: tu restaurante">
          <PasoRestaurante
            datos={datos}
            onCambio={onCambio}
            slugEditado={slugEditado}
            onEditarSlug={() => setSlugEditado(true)}
            direccion={direccion.estado}
            faltaNombre={falta('nombre')}
            onTocarNombre={() => tocar('nombre')}
            rehusados={rehusados}
            aviso={aviso}
            nombreRef={nombre}
            slugRef={slug}
          />
        </Campos>
      ) : (
        <Campos leyenda="Paso 2 de 2: tu cuenta de administrador">
          <PasoCuenta
            datos={datos}
            onCambio={(cambios) => {
              // The refusal was about the former address. Changes to the other fields leave it
              // standing.
              if ('email' in cambios) setCorreoOcupado(false)
              onCambio(cambios)
            }}
            falta={falta}
            onTocar={tocar}
            rehusados={rehusados}
            correoOcupado={correoOcupado}
            aviso={aviso}
            enviando={enviando}
            onVolver={() => setPaso(1)}
            duenoRef={dueno}
          />
        </Campos>
      )}
      <p className="text-sm text-muted-foreground">
        ¿Ya tienes cuenta?{' '}
        <Link to="/pos" className="font-medium text-foreground underline underline-offset-4">
          Inicia sesión
        </Link>
      </p>
    </form>
  )
}

/**
 * The legend is there for screen readers, which tell the step with it. Browsers keep a fieldset at
 * least as wide as its content, and min-w-0 lifts that so that long content can shrink on a phone.
 */
function Campos({ leyenda, children }: { readonly leyenda: string; readonly children: ReactNode }) {
  return (
    <fieldset className="grid min-w-0 gap-5">
      <legend className="sr-only">{leyenda}</legend>
      {children}
    </fieldset>
  )
}
