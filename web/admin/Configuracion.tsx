import { ArrowLeft, ChevronRight, Settings } from 'lucide-react'
import { useState } from 'react'
import { Link, Navigate, useSearchParams } from 'react-router'
import { CanalesVenta } from '@/admin/canales/CanalesVenta.tsx'
import { PanelPinCancelacion } from '@/admin/cancelacion/PanelPinCancelacion.tsx'
import { ReglasClub } from '@/admin/club/ReglasClub.tsx'
import { useClubActivo } from '@/admin/club/useClubActivo.ts'
import {
  type IdPestana,
  PESTANAS_CONFIGURACION,
  pestanaPedida,
  pestanasVisibles,
  rutaEnSitio,
} from '@/admin/configuracion/pestanas.ts'
import {
  cifrasDeConfiguracion,
  type EstadoDeConfiguracion,
  resumenDePestana,
} from '@/admin/configuracion/resumenes.ts'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { type GuardadoDeAjustes, useConfiguracion } from '@/admin/configuracion/useConfiguracion.ts'
import { CierresPorDia } from '@/admin/horario/CierresPorDia.tsx'
import { HorarioPedidos } from '@/admin/horario/HorarioPedidos.tsx'
import { hoyDePedidos } from '@/admin/horario/hoyDePedidos.ts'
import { Integraciones } from '@/admin/integraciones/Integraciones.tsx'
import { FormularioMarca } from '@/admin/marca/FormularioMarca.tsx'
import { EditorDisenoTicket } from '@/admin/marca/ticket/EditorDisenoTicket.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

/** How the restaurant sells: each subject has a tab, and each card saves what it shows. */
export default function Configuracion() {
  const [parametros] = useSearchParams()
  const enSitio = rutaEnSitio(parametros)
  if (enSitio) return <Navigate to={enSitio} replace />
  return (
    <Layout>
      <Ajustes />
    </Layout>
  )
}

function Ajustes() {
  const { role } = useAuth()
  const { branches, currentBranch } = useBranch()
  const [tab, fijarTab] = useTabParam('')
  const { cargando, falla, cierreHoy, estorbos, guardado } = useConfiguracion()
  const { clubActivo } = useClubActivo()
  const [visita, setVisita] = useState(0)

  const visibles = pestanasVisibles(role)
  const { elegida, aviso } = pestanaPedida(tab, visibles)
  const abierta = elegida ?? PESTANAS_CONFIGURACION[0]
  const estado: EstadoDeConfiguracion | null = guardado && {
    ajustes: guardado.ajustes,
    cierreHoy,
    diaDeHoy: SEMANA.at(new Date(hoyDePedidos()).getUTCDay() - 1)?.clave ?? '',
    estorbos,
    clubActivo,
    nombreClub: nombreClubLealtad(),
  }

  async function abrir(id: IdPestana | '') {
    // The tab's cards go, and with them what was typed into them.
    if (id === tab || !(await puedePerderse())) return
    setVisita((anteriores) => anteriores + 1)
    fijarTab(id)
    window.scrollTo(0, 0)
  }

  // A phone shows either the list or a tab. Both stay in the page, so that turning a tablet loses nothing that was typed.
  return (
    <>
      {/* On a phone an open tab has a heading of its own. */}
      <div className={unirClases(elegida && 'max-md:sr-only')}>
        <PageHeader
          titulo="Configuración"
          icono={Settings}
          descripcion={`Sucursal: ${currentBranch?.name || '—'}`}
        />
      </div>
      <div className="grid gap-5">
        {/* With several branches the frame names it on phones. */}
        {branches.length === 1 && !elegida && (
          <p className="-mt-4 text-sm text-muted-foreground md:hidden">Sucursal: {currentBranch?.name}</p>
        )}
        <AvisoDeLectura falla={falla} />
        {cargando && <Cargando />}
        {estado && (
          <StatStrip
            items={cifrasDeConfiguracion(estado)}
            className={unirClases(elegida && 'max-md:hidden')}
          />
        )}
        {aviso && (
          <Tarjeta className="flex flex-wrap items-center justify-between gap-3">
            <p className="text-sm">{aviso.texto}</p>
            {aviso.enlace && (
              <Button asChild variant="outline">
                <Link to={aviso.enlace.ruta}>{aviso.enlace.etiqueta}</Link>
              </Button>
            )}
          </Tarjeta>
        )}
        <div
          hidden={cargando}
          className="grid items-start gap-6 md:grid-cols-[10rem_minmax(0,1fr)] lg:grid-cols-[17rem_minmax(0,1fr)] md:max-lg:gap-4"
        >
          <div className={unirClases('grid grid-cols-1 gap-6', elegida && 'max-md:hidden')}>
            <nav
              aria-label="Configuración"
              className="grid grid-cols-1 gap-1 max-md:divide-y max-md:rounded-xl max-md:border max-md:bg-card"
            >
              {visibles.map(({ id, etiqueta, icono: Icono }) => {
                const resumen = estado && resumenDePestana(id, estado)
                return (
                  <button
                    key={id}
                    type="button"
                    aria-current={id === abierta.id ? 'page' : undefined}
                    onClick={() => void abrir(id)}
                    className={unirClases(
                      'flex min-h-14 items-center gap-3 px-3 py-2 text-left md:rounded-lg md:hover:bg-accent',
                      id === abierta.id && 'md:bg-accent',
                    )}
                  >
                    <Icono
                      aria-hidden
                      className="size-5 shrink-0 text-muted-foreground md:max-lg:hidden"
                      strokeWidth={1.75}
                    />
                    <span className="min-w-0 flex-1">
                      <span className="block text-sm font-medium">{etiqueta}</span>
                      {resumen && (
                        <span className="block truncate text-xs text-muted-foreground">{resumen}</span>
                      )}
                    </span>
                    <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-foreground md:hidden" />
                  </button>
                )
              })}
            </nav>
            {role === 'admin' && <Tambien />}
          </div>
          <div className={unirClases('grid min-w-0 gap-4', !elegida && 'max-md:hidden')}>
            <div className="flex items-center gap-2">
              <Button variant="ghost" onClick={() => void abrir('')} className="-ml-3 px-3 md:hidden">
                <ArrowLeft aria-hidden />
                Volver
              </Button>
              <h2 className="min-w-0 font-semibold">
                {abierta.etiqueta}{' '}
                <span className="text-sm font-normal text-muted-foreground max-md:block">
                  <span className="max-md:hidden">· </span>
                  {abierta.alcance}
                </span>
              </h2>
            </div>
            <Contenido
              key={`${abierta.id} ${visita}`}
              id={abierta.id}
              guardado={guardado}
              sinZona={estorbos.includes('sin_zona')}
            />
          </div>
        </div>
      </div>
    </>
  )
}

interface ContenidoProps {
  readonly id: IdPestana
  readonly guardado: GuardadoDeAjustes | null
  readonly sinZona: boolean
}

function Contenido({ id, guardado, sinZona }: ContenidoProps) {
  const { role } = useAuth()
  switch (id) {
    case 'horario':
      return (
        <>
          <CierresPorDia />
          {role === 'admin' && guardado && <HorarioPedidos {...guardado} />}
        </>
      )
    case 'pedidos':
      return guardado && <CanalesVenta {...guardado} sinZona={sinZona} />
    case 'caja':
      return <PanelPinCancelacion />
    case 'club':
      return <ReglasClub />
    case 'integraciones':
      return <Integraciones />
    case 'marca':
      return (
        <TarjetaAjustes
          titulo="Marca del restaurante"
          descripcion="Nombre, logos, colores y datos de contacto. Se ven en el sitio, el POS, los tickets, los correos y el WhatsApp."
        >
          <FormularioMarca />
        </TarjetaAjustes>
      )
    case 'ticket':
      return <EditorDisenoTicket />
  }
}

/** Settings that have screens of their own. */
function Tambien() {
  return (
    <section aria-label="También" className="grid gap-1 max-md:hidden">
      <h2 className="px-3 text-xs font-medium text-muted-foreground">También</h2>
      {[
        { a: '/pos/sucursales', texto: 'Sucursales y zona de reparto' },
        { a: '/pos/areas-admin', texto: 'Pantallas y tiempos de cocina' },
      ].map(({ a, texto }) => (
        <Link key={a} to={a} className="flex min-h-11 items-center rounded-lg px-3 text-sm hover:bg-accent">
          {texto}
        </Link>
      ))}
    </section>
  )
}
