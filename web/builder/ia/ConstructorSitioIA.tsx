import { CircleCheck, Clock, ExternalLink } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { apiSitioIA as api, type CuotaIA } from '@/builder/ia/apiSitioIA.ts'
import { guardarCopia } from '@/builder/ia/borrador/copiaDeBorrador.ts'
import { PasoCuestionario } from '@/builder/ia/cuestionario/PasoCuestionario.tsx'
import { PasoGeneracion } from '@/builder/ia/generacion/PasoGeneracion.tsx'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import { RevisionMenu } from '@/builder/ia/menu/RevisionMenu.tsx'
import { useAgregarAlMenu } from '@/builder/ia/menu/useAgregarAlMenu.ts'
import { BarraPasos } from '@/builder/ia/pasos/BarraPasos.tsx'
import { Intro } from '@/builder/ia/pasos/Intro.tsx'
import { TarjetaMensajeIA } from '@/builder/ia/pasos/TarjetaMensajeIA.tsx'
import { apartarRevision } from '@/builder/ia/revision/apartarRevision.ts'
import { DialogoCambioAjeno } from '@/builder/ia/revision/DialogoCambioAjeno.tsx'
import { DialogoRevision } from '@/builder/ia/revision/DialogoRevision.tsx'
import { fotosDeBorrador } from '@/builder/ia/revision/fotosDeBorrador.ts'
import { archivosHeic } from '@/builder/ia/revision/publicarFotos.ts'
import { publicarRevision } from '@/builder/ia/revision/publicarRevision.ts'
import { RevisionSitio } from '@/builder/ia/revision/RevisionSitio.tsx'
import { revisarParaPublicar } from '@/builder/ia/revision/revisarParaPublicar.ts'
import { revisionDesdeResultado } from '@/builder/ia/revision/revisionDesdeResultado.ts'
import { PasoArchivos } from '@/builder/ia/subir/PasoArchivos.tsx'
import { useBorradorIA } from '@/builder/ia/useBorradorIA.ts'
import { useUrlsFirmadas } from '@/builder/ia/useUrlsFirmadas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useRecargarContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'

const avisarDeError = async (causa: unknown) => avisar.error(await textoErrorSitioIA(causa))

/** Leads the owner from his files to a published site, one step after the other. */
export function ConstructorSitioIA() {
  const { company, refresh } = useTenant()
  const companyId = useAuth().companyId ?? company?.id ?? ''
  const recargarContenido = useRecargarContenidoEmpresa()
  const irA = useIrA()
  const {
    paso,
    setPaso,
    falla,
    cargar,
    anterior,
    volverAlAnterior,
    borrador,
    cambiarBorrador,
    tomar,
    edicion,
    revisado,
    reemplazado,
    pisaOtro,
    alPublicar,
  } = useBorradorIA(api)
  const [ocupado, setOcupado] = useState<'creando' | 'guardando' | 'publicando' | null>(null)
  const [cuota, setCuota] = useState<CuotaIA | null>(null)
  const cabeza = useRef<HTMLDivElement>(null)
  const { urls, resolver, registrar } = useUrlsFirmadas(api, [
    ...(borrador?.archivos ?? []).map(({ ruta }) => ruta),
    ...(revisado?.resultado.imagenes ?? []).map(({ archivo }) => archivo),
  ])
  const importacion = useAgregarAlMenu({
    api,
    borradorId: borrador?.id ?? '',
    noPublicables: borrador ? archivosHeic(borrador) : new Set(),
    onImportado: () => {
      edicion?.marcarMenuImportado(momentoServidor())
      setPaso((ahora) => (ahora === 'menu' ? 'revisar' : ahora))
      avisar.nota('Ahora revisa tu sitio y publícalo cuando quieras.', {
        // Whoever only had another menu read may take "Publicar" for the end of that.
        ...(pisaOtro && {
          descripcion: 'Si lo publicas, toma el lugar del que ven hoy tus clientes.',
          duracionMs: 12_000,
        }),
      })
    },
  })
  const sinGuardar = revisado !== null && revisado.guardado !== 'listo'
  usePreguntarAlRecargar(sinGuardar)
  useReintento(revisado?.guardado === 'error' && !revisado.ajeno, () => edicion?.vaciar())
  // While the review is open, the way back closes it.
  usePreguntarAlSalir(sinGuardar && paso !== 'revisar' && paso !== 'menu', async () => {
    if (!(await edicion?.vaciar())) {
      avisar.alerta('No pudimos guardar tus últimos cambios', {
        descripcion: 'Quedan en este equipo, y se guardan cuando abras aquí «Crear con IA» otra vez.',
      })
    }
    return true
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top
  useEffect(() => {
    if (cabeza.current && cabeza.current.getBoundingClientRect().top < 0)
      cabeza.current.scrollIntoView({ behavior: 'smooth', block: 'start' })
  }, [paso])

  const leerCuota = () => void api.cuota().then((leida) => leida && setCuota(leida))
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked when a review begins
  useEffect(() => {
    if (paso === 'revisar' || paso === 'listo') leerCuota()
  }, [paso])

  /** Runs what a button started; a failure is told and changes nothing. */
  async function hacer(que: NonNullable<typeof ocupado>, accion: () => Promise<void>): Promise<void> {
    setOcupado(que)
    await accion().catch(avisarDeError)
    setOcupado(null)
  }

  /** Keeps the design of the proposal that is open, or another one of it, before it gives way. */
  const apartar = async (revision = revisado?.revision) => {
    if (borrador && revision) await apartarRevision(api, borrador, revision)
  }

  /** The same for the one that a new proposal takes the place of, be it of other files. */
  async function apartarPropuesta(): Promise<void> {
    // The generator reads what the owner has written in it.
    await edicion?.vaciar()
    if (revisado || !anterior?.resultado) return apartar()
    await apartarRevision(api, anterior, revisionDesdeResultado(anterior.resultado))
  }

  const empezar = () =>
    hacer('creando', async () => {
      await edicion?.vaciar()
      // One that was begun and left for a look at this proposal goes on, with its files.
      const ultimo = await api.ultimoBorrador()
      if (!ultimo || ultimo.id === borrador?.id || ultimo.resultado) await api.crearBorrador()
      await cargar()
    })

  async function regenerar(id: string, instrucciones: string): Promise<void> {
    if (!borrador || !edicion) return
    try {
      await edicion.vaciar()
      const { seccion, nota } = await api.regenerarSeccion(borrador.id, id, instrucciones)
      const nueva =
        seccion ??
        (await api.leerBorrador(borrador.id))?.resultado?.secciones.find((una) => una.id === id) ??
        null
      if (!nueva) throw new Error('No llegó la sección nueva.')
      const volver = edicion.ponerSeccion(id, nueva as typeof seccion & {})
      leerCuota()
      avisar.exito('Sección regenerada', {
        sobre: 'seccion-regenerada',
        ...(nota && { descripcion: nota }),
        duracionMs: 15_000,
        accion: { texto: 'Volver a la anterior', alPulsar: volver },
      })
    } catch (causa) {
      await avisarDeError(causa)
      throw causa
    }
  }

  async function publicar(): Promise<void> {
    if (!borrador || !edicion) return
    const { revision } = edicion.leer()
    const problemas = revisarParaPublicar(revision)
    if (problemas.length > 0) {
      avisar.error('Antes de publicar', { descripcion: problemas.slice(0, 3).join(' ') })
      return setPaso('revisar')
    }
    setOcupado('publicando')
    try {
      // Somebody who has to choose between two versions is being asked now.
      if (!(await edicion.vaciar()) && edicion.leer().ajeno) return
      const tieneLogo = Boolean(company?.branding.logo_url)
      if (!(await publicarRevision({ api, empresa: companyId, borrador, revision, tieneLogo }))) return
      alPublicar()
      await Promise.all([company && recargarContenido(company.id), refresh().catch(() => {})])
      setPaso('exito')
    } catch (causa) {
      avisar.error('No se pudo publicar', { descripcion: await textoErrorSitioIA(causa) })
    } finally {
      setOcupado(null)
    }
  }

  if (paso === 'cargando') return <Cargando />
  if (paso === 'falla') {
    return (
      <Tarjeta>
        <EstadoFallido
          titulo="No pudimos abrir el constructor"
          texto={falla}
          onReintentar={() => void cargar()}
        />
      </Tarjeta>
    )
  }

  const { revision, resultado, guardado } = revisado ?? {}
  const enRevision = (paso === 'revisar' || paso === 'menu') && borrador && edicion && revision && resultado
  const puedeRegenerar =
    !cuota || (cuota.secciones_disponible ?? cuota.secciones_usadas < cuota.secciones_limite)

  function contenido(): ReactNode {
    if (!borrador || paso === 'intro')
      return <Intro creando={ocupado === 'creando'} onEmpezar={() => void empezar()} />
    switch (paso) {
      case 'subir':
        return (
          <PasoArchivos
            api={api}
            companyId={companyId}
            borrador={borrador}
            urls={urls}
            registrarUrl={registrar}
            // As the row says it now: a run over other files has ended.
            onArchivos={(archivos) => cambiarBorrador({ archivos, estado: 'subiendo', etapas: null })}
            onSiguiente={() => setPaso('cuestionario')}
          />
        )
      case 'cuestionario':
        return (
          <PasoCuestionario
            borradorId={borrador.id}
            inicial={borrador.entradas}
            guardando={ocupado === 'guardando'}
            onAtras={() => setPaso('subir')}
            onGuardar={(entradas) =>
              void hacer('guardando', async () => {
                await api.guardarEntradas(borrador.id, entradas)
                guardarCopia(borrador.id, 'respuestas', null)
                cambiarBorrador({ entradas })
                setPaso('generar')
              })
            }
          />
        )
      case 'generar':
        return (
          <PasoGeneracion
            key={borrador.id}
            api={api}
            borrador={borrador}
            onIniciar={apartarPropuesta}
            onListo={(listo) => {
              tomar(listo, { nueva: true })
              if (anterior) guardarCopia(anterior.id, 'menu', null)
              avisar.exito('¡Tu sitio está listo para revisar!')
              setPaso('revisar')
            }}
            onAtras={() => setPaso('cuestionario')}
            onVolverDespues={() => setPaso('esperando')}
          />
        )
      case 'esperando':
        return (
          <TarjetaMensajeIA
            icono={Clock}
            titulo="Seguimos armando tu sitio"
            texto="Puedes salir de aquí y seguir trabajando: lo que ya empezó sigue en el servidor. Cuando vuelvas a Sitio web → Crear con IA, continuamos desde donde se quedó."
          >
            <Button variant="outline" onClick={() => setPaso('generar')}>
              Ver avance
            </Button>
          </TarjetaMensajeIA>
        )
      case 'exito':
      case 'publicado':
        return publicado(paso === 'exito')
      default:
        return (
          <TarjetaMensajeIA
            titulo="Tu sitio está listo para revisar"
            texto="La IA ya propuso estilo, textos, secciones y tu menú. Revisa, ajusta y publica cuando te guste."
          >
            <Button onClick={() => setPaso('revisar')}>Revisar sitio</Button>
            <Button variant="outline" onClick={() => setPaso('menu')}>
              Revisar menú
            </Button>
            <Button variant="ghost" onClick={() => setPaso('generar')}>
              Generar de nuevo
            </Button>
          </TarjetaMensajeIA>
        )
    }
  }

  function publicado(recien: boolean): ReactNode {
    const [titulo, texto] = recien
      ? [
          '¡Tu sitio ya está publicado!',
          'Tus clientes ya ven el diseño nuevo. Puedes seguir ajustándolo cuando quieras.',
        ]
      : reemplazado
        ? [
            'Tu sitio cambió después de esta propuesta',
            'Lo que ven tus clientes se diseñó en el editor visual: ajústalo ahí, o crea una versión nueva desde cero con otros archivos.',
          ]
        : [
            'Tu sitio con IA está publicado',
            'Puedes editar lo publicado o crear una versión nueva desde cero con otros archivos.',
          ]
    return (
      <TarjetaMensajeIA icono={CircleCheck} titulo={titulo} texto={texto}>
        {company?.slug && (
          <Button asChild>
            <a href={urlRestaurante(company.slug)} target="_blank" rel="noreferrer">
              Ver mi sitio <ExternalLink aria-hidden />
              <span className="sr-only"> (se abre en otra pestaña)</span>
            </a>
          </Button>
        )}
        {resultado && (
          <Button
            variant="outline"
            onClick={() => (reemplazado ? void irA('/pos/sitio-web?editor=1') : setPaso('revisar'))}
          >
            {reemplazado ? 'Abrir el editor' : recien ? 'Seguir editando' : 'Editar el publicado'}
          </Button>
        )}
        {resultado && !resultado.menu_importado_at && (
          <Button variant="outline" onClick={() => setPaso('menu')}>
            Agregar el menú detectado
          </Button>
        )}
        <Button variant="ghost" ocupado={ocupado === 'creando'} onClick={() => void empezar()}>
          Crear uno nuevo
        </Button>
      </TarjetaMensajeIA>
    )
  }

  return (
    <div ref={cabeza} className="grid max-w-4xl scroll-mt-20 grid-cols-[minmax(0,1fr)] gap-4">
      <BarraPasos paso={paso} />
      {(revisado || anterior) && (paso === 'subir' || paso === 'cuestionario') && (
        // Other files end its run, and the month may have no other one left.
        <p className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 rounded-xl bg-muted px-4 py-1.5 text-sm">
          Tu propuesta anterior sigue aquí hasta que generes otra.
          <Button
            variant="link"
            className="px-0"
            onClick={() => (revisado ? setPaso('revisar') : void volverAlAnterior())}
          >
            {revisado ? 'Revisarla' : 'Volver a ella'}
          </Button>
        </p>
      )}
      <Tarjeta className="sm:p-8">{contenido()}</Tarjeta>
      {enRevision && (
        <DialogoRevision
          parte={paso}
          onParte={setPaso}
          guardado={guardado ?? 'listo'}
          publicando={ocupado === 'publicando'}
          onPublicar={() => void publicar()}
          onCerrar={() => setPaso(borrador.estado === 'publicado' ? 'publicado' : 'listo')}
        >
          {paso === 'revisar' ? (
            <RevisionSitio
              rev={revision}
              setRev={edicion.cambiar}
              resultado={resultado}
              fotos={fotosDeBorrador(borrador, resultado, urls)}
              resolverImagen={resolver}
              onRegenerar={regenerar}
              puedeRegenerar={puedeRegenerar}
            />
          ) : (
            <RevisionMenu
              api={api}
              menu={resultado.menu}
              borradorId={borrador.id}
              importadoAt={resultado.menu_importado_at}
              resolverImagen={resolver}
              importacion={importacion}
            />
          )}
          <DialogoCambioAjeno edicion={edicion} abierto={revisado?.ajeno != null} onApartar={apartar} />
        </DialogoRevision>
      )}
    </div>
  )
}
