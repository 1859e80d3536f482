/**
 * Turns the name servers of a root domain into guidance for its owner: a provider's name, the
 * steps in order and a link to the panel. The servers are matched against the patterns in
 * CONOCIDOS, and the entry that fits is filled in with the domain. Without a match, a test panel
 * set in the environment takes its place; without that the result is undefined, so a caller must
 * cope with having no provider.
 */
export interface ProveedorDeDominio {
  readonly nombre: string
  readonly pasos: readonly string[]
  readonly panel?: string
}

interface Conocido {
  /** How the names of its servers end. */
  readonly servidores: RegExp
  readonly nombre: string
  readonly panel: (raiz: string) => string
  /** The way from its start page to a domain's records. */
  readonly camino: string
  /** What goes wrong there otherwise. */
  readonly ojo?: string
}

/**
 * Each pattern begins with a dot and is tied to the end, so ns1.dns-parking.com fits and
 * dns-parking.com.ejemplo.net does not. Names have to come in lower case and without a closing dot
 * to fit.
 */
const CONOCIDOS: readonly Conocido[] = [
  {
    servidores: /\.(dns-parking|hostinger)\.com$/,
    nombre: 'Hostinger',
    panel: (raiz) => `https://hpanel.hostinger.com/domain/${raiz}/dns`,
    camino: 'Entra a Hostinger, abre «Dominios», elige tu dominio y ve a «DNS / Nameservers».',
  },
  {
    servidores: /\.domaincontrol\.com$/,
    nombre: 'GoDaddy',
    panel: (raiz) => `https://dcc.godaddy.com/control/${raiz}/dns`,
    camino: 'Entra a GoDaddy, abre «Mis productos», elige tu dominio y ve a «DNS».',
  },
  {
    servidores: /\.registrar-servers\.com$/,
    nombre: 'Namecheap',
    panel: (raiz) => `https://ap.www.namecheap.com/Domains/DomainControlPanel/${raiz}/advancedns`,
    camino: 'Entra a Namecheap, abre «Domain List», presiona «Manage» en tu dominio y ve a «Advanced DNS».',
  },
  {
    servidores: /\.ns\.cloudflare\.com$/,
    nombre: 'Cloudflare',
    // This address has no place for the domain, so the argument is ignored.
    panel: () => 'https://dash.cloudflare.com/?to=/:account/:zone/dns/records',
    camino: 'Entra a Cloudflare, elige tu dominio y ve a «DNS» → «Registros».',
    ojo: 'Deja el registro en «Solo DNS» (la nube gris): con la nube naranja tu sitio no llega a Tavrix.',
  },
]

/** Whose panel keeps a domain's records, told by the servers that answer for it. */
export function proveedorDeDominio(
  raiz: string,
  servidores: readonly string[],
): ProveedorDeDominio | undefined {
  // One fitting server is enough. Where servers of two providers are mixed, the order of CONOCIDOS
  // decides, not that of the servers; an empty list fits nothing.
  const conocido = CONOCIDOS.find((uno) => servidores.some((servidor) => uno.servidores.test(servidor)))
  if (!conocido) return deLaPrueba(raiz)
  const { nombre, panel, camino, ojo } = conocido
  // The warning comes last and only where the entry has one, which makes three steps instead of
  // two.
  const pasos = [
    camino,
    'Agrega un registro con el tipo, el nombre y el destino de la primera fila. Si ya hay uno con ese nombre, edítalo.',
    ...(ojo ? [ojo] : []),
  ]
  return { nombre, pasos, panel: panel(raiz) }
}

/** Where the demo's domains have their records. */
function deLaPrueba(raiz: string): ProveedorDeDominio | undefined {
  const panel = Deno.env.get('DNS_DE_PRUEBA')
  if (!panel) return undefined
  return {
    nombre: 'Proveedor de prueba',
    pasos: ['Abre el panel con el botón de abajo.', 'Agrega el registro de la primera fila.'],
    panel: `${panel}/panel/${raiz}`,
  }
}
