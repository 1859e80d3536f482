import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { numeroDeChat } from '@/core/empresa/numeroDeChat.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { slugTexto } from '@/core/texto/slugTexto.ts'
import { formatearTelefono, soloDigitos } from '@/core/texto/telefono.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** A branch as its public page shows it. A text that nobody wrote is empty. */
export interface SucursalPublica {
  readonly slug: string
  readonly estadoSlug: string
  readonly estado: string
  readonly ciudad: string
  readonly zona: string
  readonly nombre: string
  readonly calle: string
  readonly colonia: string
  readonly cp: string
  readonly direccion: string
  /** A landmark that helps to find the place. */
  readonly referencia: string
  readonly horario: string
  /** Opening hours in a phrase for search engines. */
  readonly horarioSeo: string
  readonly abre: string
  readonly cierra: string
  readonly telefono: string
  /** Digits alone. */
  readonly whatsapp: string
  /** 0 where the branch has no place on the map. */
  readonly lat: number
  readonly lng: number
  readonly mapsQuery: string
  readonly imagen?: string
  readonly colonias: readonly string[]
  readonly servicios: readonly string[]
  readonly promociones: readonly string[]
  readonly cocina: readonly string[]
  readonly descripcion: string
}

export interface FilaSucursal {
  readonly slug: string
  readonly name: string
  readonly phone: string | null
  readonly whatsapp: string | null
  readonly address: string | null
  readonly lat: number | null
  readonly lng: number | null
  /** What the restaurant wrote for the page; any of it may be missing. */
  readonly pagina: unknown
}

interface DatosEmpresa {
  readonly name?: string | undefined
  /** Where the restaurant itself is, which need not be where this branch is. */
  readonly address?: string | undefined
  readonly city?: string | undefined
  /** It has no other branch: the restaurant's city is this one's. */
  readonly unica?: boolean
}

const SERVICIOS = ['Consumo en sucursal', 'Para llevar', 'Servicio a domicilio']
const A_DOMICILIO = /a domicilio/i

/** Fills what the restaurant left out of a branch's page with what else is known of it. */
export function paginaSucursal(fila: FilaSucursal, deEmpresa: DatosEmpresa): SucursalPublica {
  const { name: empresa } = deEmpresa
  const pagina = esObjeto(fila.pagina) ? fila.pagina : {}
  const texto = (campo: string) => {
    const valor = pagina[campo]
    return typeof valor === 'string' ? valor : ''
  }
  const lista = (campo: string) => {
    const valor = pagina[campo]
    return Array.isArray(valor) ? valor.filter((uno) => typeof uno === 'string') : []
  }

  const [estado, calle, colonia, cp] = [texto('estado'), texto('calle'), texto('colonia'), texto('cp')]
  const enPartes = unir(calle, colonia, cp)
  const ciudad = texto('ciudad') || ciudadDeEmpresa(deEmpresa, fila.address || enPartes)
  const zona = texto('zona') || fila.name
  // The whole address, where the page has only parts of it and no city.
  const escrita = (texto('ciudad') && enPartes) || fila.address || enPartes
  const direccion = texto('direccion') || (nombra(escrita, ciudad) ? escrita : unir(escrita, ciudad))
  const imagen = texto('imagen')
  const servicios = lista('servicios')
  const reparte = seOfrece('domicilio', fila.slug)
  const [lat, lng] = [Number(fila.lat) || 0, Number(fila.lng) || 0]
  // Without its city an address is found in any of them.
  const lugar = ciudad || !lat || !lng ? unir(empresa, direccion) : `${lat},${lng}`
  return {
    slug: fila.slug,
    estadoSlug: texto('estadoSlug') || slugTexto(estado) || paisEmpresa().code.toLowerCase(),
    estado,
    ciudad,
    zona,
    nombre: texto('nombre') || (empresa ? `${empresa} — ${fila.name}` : fila.name),
    calle,
    colonia,
    cp,
    direccion,
    referencia: texto('referencia'),
    horario: texto('horario'),
    horarioSeo: texto('horarioSeo'),
    abre: texto('abre'),
    cierra: texto('cierra'),
    telefono: texto('telefono') || formatearTelefono(fila.phone) || telefonoDe(fila.whatsapp),
    whatsapp: numeroDeChat(fila.whatsapp),
    lat,
    lng,
    mapsQuery: texto('mapsQuery') || lugar || fila.name,
    ...(imagen && { imagen }),
    colonias: lista('colonias'),
    servicios: (servicios.length > 0 ? servicios : SERVICIOS).filter(
      (servicio) => reparte || !A_DOMICILIO.test(servicio),
    ),
    promociones: lista('promociones'),
    cocina: lista('cocina'),
    descripcion:
      texto('descripcion') ||
      `Visítanos en ${zona}: ven${reparte ? ', llévatelo o pídelo a domicilio' : ' o llévatelo'}.`,
  }
}

/** The restaurant's city, unless the branch may lie in another one: guests would be sent there. */
function ciudadDeEmpresa({ address, city = '', unica }: DatosEmpresa, direccion: string): string {
  return unica || !direccion || direccion === address || nombra(direccion, city) ? city : ''
}

const nombra = (direccion: string, ciudad: string) =>
  normalizarBusqueda(direccion).includes(normalizarBusqueda(ciudad))

function telefonoDe(whatsapp: string | null): string {
  return soloDigitos(whatsapp).length < largoTelefono() ? '' : formatearTelefono(whatsapp)
}

function unir(...partes: readonly (string | undefined)[]): string {
  return partes.filter(Boolean).join(', ')
}
