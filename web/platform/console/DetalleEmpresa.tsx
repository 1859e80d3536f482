/*
 * Shows everything the console knows of one restaurant, found by the id in the address. A single
 * reading brings the whole record, and Ficha spreads it over sections for figures, people,
 * branches, domains, integrations and log. The reading's reload function travels down to the list
 * of domains, so a change there brings the whole record anew. Renglones and Renglon give the plain
 * lists a common shape.
 */
import { ArrowLeft, ExternalLink } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link, useParams } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { DominiosDeEmpresa } from '@/platform/console/DominiosDeEmpresa.tsx'
import { FallaPlataforma } from '@/platform/console/FallaPlataforma.tsx'
import { fechaPlataforma } from '@/platform/console/fechaPlataforma.ts'
import { ListaBitacora } from '@/platform/console/ListaBitacora.tsx'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import { monedaPlataforma } from '@/platform/console/monedaPlataforma.ts'
import { numeroPlataforma } from '@/platform/console/numeroPlataforma.ts'
import type { FichaEmpresa } from '@/platform/console/RespuestasPlataforma.ts'
import { SeccionPlataforma } from '@/platform/console/SeccionPlataforma.tsx'
import { Cargando } from '@/ui/Cargando.tsx'

/**
 * The order of the cases matters. Data already read stays on the page even when a later reading
 * fails, with a notice above it. Null is an answer too and means there is no such restaurant, so
 * it is told apart from undefined, where either the failure or the loading sign is shown.
 */
export function DetalleEmpresa() {
  // The default keeps id a string for the key and the call when the route gives none.
  const { id = '' } = useParams()
  // The id is part of the key, so going from one restaurant to another does not show the first
  // one's record under the second one's address. No alFallar is given here: the failure is shown
  // in the page by falla and causa.
  const { datos, falla, causa, cargar } = useLectura({
    clave: ['plataforma_empresa', id],
    leer: () => llamarPlataforma('plataforma_empresa', { p_company: id }),
  })
  return (
    <>
      <Link
        to="/plataforma/empresas"
        className="mb-1 inline-flex min-h-11 items-center gap-2 text-sm text-muted-foreground underline-offset-4 hover:underline"
      >
        <ArrowLeft aria-hidden className="size-4" />
        Empresas
      </Link>
      {datos ? (
        <>
          <AvisoDeLectura falla={falla} />
          <Ficha ficha={datos} onCambio={cargar} />
        </>
      ) : datos === null ? (
        <FallaPlataforma causa={{ message: 'Empresa no encontrada' }} />
      ) : falla ? (
        <FallaPlataforma causa={causa} />
      ) : (
        <Cargando />
      )}
    </>
  )
}

/** Whoever calls asks why nothing works, and nobody could tell him. */
const DETENIDAS = {
  suspended: 'Suspendida: su sitio no recibe pedidos.',
  cancelled: 'Dada de baja: su sitio ya no abre.',
}

interface FichaProps {
  /**
   * The whole record from one reading; the sections take their parts from it and read nothing
   * themselves.
   */
  readonly ficha: FichaEmpresa
  /**
   * Reads the record again. The promise lets the caller keep its button busy until the new data is
   * there.
   */
  readonly onCambio: () => Promise<unknown>
}

/**
 * Lays out the record without any state of its own. A status other than active picks its sentence
 * from DETENIDAS by name, so a further status needs a line there as well. Amounts of money are
 * written in the restaurant's own currency, those of the branches included.
 */
function Ficha({ ficha, onCambio }: FichaProps) {
  const { empresa, metricas, duenos, sucursales, integraciones, auditoria } = ficha
  // Empty as long as the setup assistant has not been finished; the line under the name then says
  // so in place of a date.
  const termino = empresa.onboarding_completed_at
  // Pairs of label and finished text, shown in this order. The labels are also the React keys, so
  // two of them must not be alike. The number of users comes from the record itself and not from
  // its metrics.
  const metricasConNombre = [
    ['Pedidos 30 d', numeroPlataforma(metricas.pedidos_30d)],
    ['GMV 30 d', monedaPlataforma(metricas.gmv_30d, empresa.currency)],
    ['Pedidos total', numeroPlataforma(metricas.pedidos_total)],
    ['Productos', numeroPlataforma(metricas.productos)],
    ['Clientes', numeroPlataforma(metricas.clientes)],
    ['Usuarios', numeroPlataforma(ficha.usuarios)],
    ['Último pedido', fechaPlataforma(metricas.ultimo_pedido)],
  ]
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4">
        <h1 className="text-xl font-semibold wrap-anywhere md:text-2xl">{empresa.name}</h1>
        <a
          href={urlRestaurante(empresa.slug)}
          target="_blank"
          rel="noreferrer"
          className="inline-flex min-h-11 items-center gap-1.5 text-enfasis underline-offset-4 hover:underline"
        >
          {empresa.slug}
          <ExternalLink aria-hidden className="size-4" />
        </a>
      </div>
      <p className="mb-5 text-sm text-pretty text-muted-foreground">
        {[
          `Creada ${fechaPlataforma(empresa.created_at)}`,
          empresa.country,
          empresa.currency,
          empresa.timezone,
          `asistente ${termino ? `terminado ${fechaPlataforma(termino)}` : 'sin terminar'}`,
        ].join(' · ')}
      </p>
      {empresa.status !== 'active' && (
        <p className="-mt-3 mb-5 text-sm text-pretty text-warning">{DETENIDAS[empresa.status]}</p>
      )}
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <SeccionPlataforma titulo="Métricas">
          <dl className="grid grid-cols-2 gap-x-6 gap-y-3 sm:grid-cols-3">
            {metricasConNombre.map(([nombre, valor]) => (
              <div key={nombre}>
                <dt className="text-sm text-muted-foreground">{nombre}</dt>
                <dd className="font-semibold wrap-anywhere tabular-nums">{valor}</dd>
              </div>
            ))}
          </dl>
        </SeccionPlataforma>
        <SeccionPlataforma titulo="Administradores">
          <Renglones vacio="Ninguno.">
            {duenos.map(({ user_id, nombre, rol, email, confirmado, ultimo_acceso }) => (
              <Renglon
                key={user_id}
                titulo={`${nombre || '—'} (${rol})`}
                nota={`${email}${confirmado ? '' : ' · sin confirmar'}`}
                dato="último acceso"
                notaDelDato={fechaPlataforma(ultimo_acceso, true)}
              />
            ))}
          </Renglones>
        </SeccionPlataforma>
        <SeccionPlataforma titulo="Sucursales">
          <Renglones vacio="Ninguna.">
            {sucursales.map(({ id, nombre, activa, direccion, pedidos_30d, gmv_30d }) => (
              <Renglon
                key={id}
                titulo={`${nombre}${activa ? '' : ' (inactiva)'}`}
                nota={direccion || 'sin dirección'}
                dato={`${numeroPlataforma(pedidos_30d)} pedidos`}
                notaDelDato={monedaPlataforma(gmv_30d, empresa.currency)}
              />
            ))}
          </Renglones>
        </SeccionPlataforma>
        <SeccionPlataforma titulo="Dominios propios">
          <DominiosDeEmpresa empresa={empresa} dominios={ficha.dominios} onCambio={onCambio} />
        </SeccionPlataforma>
        <SeccionPlataforma titulo="Integraciones">
          <Renglones vacio="Ninguna.">
            {integraciones.map(({ proveedor, activa, con_secreto }) => (
              <Renglon
                key={proveedor}
                titulo={proveedor}
                notaDelDato={`${activa ? 'activa' : 'apagada'}${con_secreto ? ' · con credenciales' : ''}`}
              />
            ))}
          </Renglones>
        </SeccionPlataforma>
        <SeccionPlataforma titulo="Bitácora de la empresa">
          <ListaBitacora entradas={auditoria} />
        </SeccionPlataforma>
      </div>
    </>
  )
}

/**
 * What a list in a section needs: its lines, and the words for having none.
 */
interface RenglonesProps {
  /** What stands there without any line. */
  readonly vacio: string
  /**
   * An array, as map returns it, because its length decides between list and text. A single
   * element written between the tags would not fit.
   */
  readonly children: readonly ReactNode[]
}

/**
 * Puts the text in place of the list, so that no empty list element is left in the section.
 */
const Renglones = ({ vacio, children }: RenglonesProps) =>
  children.length === 0 ? (
    <p className="text-sm text-muted-foreground">{vacio}</p>
  ) : (
    <ul className="divide-y text-sm">{children}</ul>
  )

/**
 * One line of a list: title and note on the left, figure and its note on the right.
 */
interface RenglonProps {
  readonly titulo: string
  /**
   * Left out by the integrations, which have nothing to say under their name.
   */
  readonly nota?: string
  readonly dato?: string
  /**
   * The one part on the right that is required; without dato it stands there alone, as the state
   * of an integration does.
   */
  readonly notaDelDato: string
}

/**
 * An empty nota or dato is treated like a missing one and leaves no blank paragraph behind.
 */
function Renglon({ titulo, nota, dato, notaDelDato }: RenglonProps) {
  return (
    <li className="flex justify-between gap-4 py-2.5">
      <div className="min-w-0 wrap-anywhere">
        <p className="font-medium">{titulo}</p>
        {nota && <p className="text-muted-foreground">{nota}</p>}
      </div>
      <div className="shrink-0 text-right tabular-nums">
        {dato && <p>{dato}</p>}
        <p className="text-muted-foreground">{notaDelDato}</p>
      </div>
    </li>
  )
}
