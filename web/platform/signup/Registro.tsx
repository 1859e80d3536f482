import { type ReactNode, type SubmitEvent, useEffect, useRef, useState } from 'react'
import { Link } from 'react-router'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { CASO_EXITO } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { crearRestaurante, type RespuestaRegistro } from '@/platform/signup/backendDelAlta.ts'
import { EscenaProducto } from '@/platform/signup/EscenaProducto.tsx'
import { PasoCuenta } from '@/platform/signup/PasoCuenta.tsx'
import { PasoRestaurante } from '@/platform/signup/PasoRestaurante.tsx'
import { type Paso, PasosRegistro } from '@/platform/signup/PasosRegistro.tsx'
import { RegistroListo } from '@/platform/signup/RegistroListo.tsx'
import {
  type CampoRevisado,
  DATOS_VACIOS,
  type DatosRegistro,
  esDelPasoUno,
  revisarDatos,
} from '@/platform/signup/reglasRegistro.ts'
import { useDireccionWeb } from '@/platform/signup/useDireccionWeb.ts'
import { CerrarConAtras } from '@/ui/CerrarConAtras.tsx'

const META = {
  titulo: 'Crea tu restaurante | Tavrix',
  descripcion: 'Crea la cuenta de tu restaurante en dos pasos y empieza a vender hoy mismo.',
  indexable: false,
}

/** A new restaurant signs up: the place first, then the person who runs it. */
export default function Registro() {
  useMetaPagina(META)
  const [datos, setDatos] = useState(DATOS_VACIOS)
  const [respuesta, setRespuesta] = useState<RespuestaRegistro | null>(null)
  return (
    <div className="grid lg:grid-cols-[minmax(0,1fr)_minmax(0,1fr)]">
      <main className="min-w-0">
        <p className="flex min-w-0 items-center gap-2.5 bg-noche px-5 py-3 text-sm text-white lg:hidden">
          <span aria-hidden className="size-2 shrink-0 rounded-full bg-emerald-400" />
          <span className="truncate">
            {datos.slug || 'turestaurante'}.{dominioRaiz()}
          </span>
        </p>
        <div className="mx-auto w-full max-w-xl px-5 py-8 sm:py-10 lg:px-10">
          {respuesta ? (
            <RegistroListo
              key={datos.email}
              respuesta={respuesta}
              datos={datos}
              onCorregido={(email, corregida) => {
                setDatos({ ...datos, email })
                setRespuesta(corregida)
              }}
            />
          ) : (
            <Formulario
              datos={datos}
              onCambio={(cambios) => setDatos((previos) => ({ ...previos, ...cambios }))}
              onListo={(lista) => {
                setRespuesta(lista)
                window.scrollTo(0, 0)
              }}
            />
          )}
        </div>
      </main>
      <aside className="sticky top-18 hidden h-[calc(100dvh-4.5rem)] flex-col justify-between gap-6 overflow-hidden bg-noche px-10 py-10 lg:flex xl:px-14">
        <p className="rotulo-chico text-white xl:text-3xl">
          Caja, cocina, pedidos en línea y reparto,{' '}
          <span className="text-white/60">trabajando juntos desde el primer día.</span>
        </p>
        <EscenaProducto nombre={datos.nombre} slug={datos.slug} />
        <p className="text-sm text-white/70">
          Probado en{' '}
          <Link to="/casos/pelkor-sushi" className="text-white underline underline-offset-4">
            {CASO_EXITO.nombre}, {CASO_EXITO.premio} — {CASO_EXITO.premioEvento}
          </Link>
          .
        </p>
      </aside>
    </div>
  )
}

interface FormularioProps {
  readonly datos: DatosRegistro
  readonly onCambio: (cambios: Partial<DatosRegistro>) => void
  readonly onListo: (respuesta: RespuestaRegistro) => void
}

const TODOS: readonly CampoRevisado[] = ['nombre', 'dueno', 'telefono', 'email', 'password', 'terminos']

function Formulario({ datos, onCambio, onListo }: FormularioProps) {
  const [paso, setPaso] = useState<Paso>(1)
  const [slugEditado, setSlugEditado] = useState(false)
  const [tocados, setTocados] = useState<readonly CampoRevisado[]>([])
  const [enviando, setEnviando] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [rehusados, setRehusados] = useState<readonly string[]>([])
  const [correoOcupado, setCorreoOcupado] = useState(false)
  const direccion = useDireccionWeb(datos.slug, datos.nombre)
  const nombre = useRef<HTMLInputElement>(null)
  const slug = useRef<HTMLInputElement>(null)
  const dueno = useRef<HTMLInputElement>(null)

  const validos = revisarDatos(datos)
  const pasoUnoListo = validos.nombre && direccion.estado.disponible === true
  const falta = (campo: CampoRevisado) => tocados.includes(campo) && !validos[campo]
  const tocar = (campo: CampoRevisado) => setTocados((previos) => [...previos, campo])

  useEffect(() => {
    const primero = paso === 1 ? nombre : dueno
    primero.current?.focus()
  }, [paso])

  function continuar() {
    if (pasoUnoListo) return setPaso(2)
    tocar('nombre')
    const { revisando, disponible } = direccion.estado
    // A bad moment of the line has left it undecided: whoever wants to go on wants to know now.
    if (datos.slug && !revisando && disponible === null) direccion.revisar()
    const pendiente = validos.nombre ? slug : nombre
    pendiente.current?.focus()
  }

  async function enviar(evento: SubmitEvent<HTMLFormElement>) {
    evento.preventDefault()
    const formulario = evento.currentTarget
    if (enviando) return
    if (paso === 1) return continuar()
    if (!pasoUnoListo || !TODOS.every((campo) => validos[campo])) {
      setTocados(TODOS)
      if (!pasoUnoListo) setPaso(1)
      // On a phone it may be out of sight, and the button would seem to do nothing.
      else setTimeout(() => formulario.querySelector<HTMLElement>('[aria-invalid=true]')?.focus())
      return
    }
    setEnviando(true)
    setError(null)
    setRehusados([])
    setCorreoOcupado(false)
    const resultado = await crearRestaurante(datos)
    setEnviando(false)
    if ('respuesta' in resultado) return onListo(resultado.respuesta)
    const { error, code, fields = [], reason = 'taken', suggestions = [] } = resultado.rechazo
    setError(error || 'No se pudo completar el registro')
    setRehusados(fields)
    setCorreoOcupado(code === 'email_exists')
    const sinDireccion = code === 'slug_unavailable'
    if (sinDireccion) {
      direccion.fijar({ revisando: false, disponible: false, motivo: reason, sugerencias: suggestions })
    }
    if (sinDireccion || esDelPasoUno(fields)) setPaso(1)
  }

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
      {/* On a phone the way back would leave the page, with all that was typed. */}
      {paso === 2 && <CerrarConAtras onAtras={() => enviando || setPaso(1)} />}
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

function Campos({ leyenda, children }: { readonly leyenda: string; readonly children: ReactNode }) {
  return (
    <fieldset className="grid min-w-0 gap-5">
      <legend className="sr-only">{leyenda}</legend>
      {children}
    </fieldset>
  )
}
