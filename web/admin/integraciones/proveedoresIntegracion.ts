/**
 * Describes, as plain data, the outside services and what each one asks for. An entry pairs a
 * provider id with its ordinary fields and its secret keys, kept in separate lists because they
 * are stored and saved differently. Its list of needed names draws on both, so a name there has to
 * match a field or a key of the same entry. A test holds the ids, field names, field kinds and key
 * names equal to the backend's table, so a change to them has to be made on both sides.
 */
export interface CampoDeProveedor {
  /**
   * The property of the stored config that holds the value, as in config.email_from. Renaming it
   * would leave values already stored under the old name unread.
   */
  readonly clave: string
  /**
   * Also what loQueFalta answers with when the field is missing, so it has to make sense outside
   * the form: 'Usuario (correo de la cuenta)', not 'username'.
   */
  readonly etiqueta: string
  /**
   * To the backend 'bool' is a switch and the other four are all text, so changing 'text' to
   * 'email' needs no change there, but changing it to 'bool' does.
   */
  readonly tipo: 'text' | 'email' | 'url' | 'id' | 'bool'
  readonly ejemplo?: string
  readonly ayuda?: string
}

/**
 * A secret of the account. The stored row tells of it through secret_hint, as in { token: { set:
 * true } }, and a blank entry on saving keeps the one already stored, whereas an emptied field is
 * removed.
 */
export interface LlaveDeProveedor {
  /**
   * The name used in secret_hint, in the secret part of a save and in necesita.
   */
  readonly clave: string
  readonly etiqueta: string
  readonly ayuda?: string
}

/**
 * One service and the account data it takes. Having what necesita names is not the only way to be
 * complete: a Stripe account with account_id in its config lacks nothing, though it has neither
 * key. That account_id is not among Stripe's fields, since it is linked from elsewhere and not
 * typed in here.
 */
export interface ProveedorIntegracion {
  /**
   * Has to be unique: the backend's table is keyed by it, and a lookup with find would reach just
   * the first of two equal ones.
   */
  readonly id: string
  readonly nombre: string
  /**
   * Repeated word for word by the entries that belong together, such as 'Pagos' for Stripe and
   * Mercado Pago.
   */
  readonly grupo: string
  /** The backend can ask the service whether the stored account works. */
  readonly sePrueba: boolean
  readonly descripcion: string
  /**
   * Empty for a service that takes nothing but keys, as Stripe does.
   */
  readonly campos: readonly CampoDeProveedor[]
  /**
   * Empty for a service with no secret, such as Meta Pixel. The order has to be the backend's,
   * because the test compares these names as a list.
   */
  readonly llaves: readonly LlaveDeProveedor[]
  /** The fields and keys without which the backend does not use the account. */
  readonly necesita: readonly string[]
  /**
   * Left out by services that need no address set up on their side; of the entries below just
   * Stripe has one.
   */
  readonly webhooks?: readonly { readonly clave: string; readonly etiqueta: string }[]
  readonly ayuda?: string
}

/**
 * Shared by both SMS services, so the switch has the same name and wording in each. Turned on, it
 * makes an account count as set up even before a key is stored.
 */
const VERIFICAR_AL_REGISTRARSE: CampoDeProveedor = {
  clave: 'verify_signup',
  etiqueta: 'Pedir código por SMS al registrarse',
  tipo: 'bool',
}

/** The outside services in which a restaurant can have an account. The backend takes these fields and no others. */
export const proveedoresIntegracion: readonly ProveedorIntegracion[] = [
  {
    id: 'stripe',
    nombre: 'Stripe (pago con tarjeta en línea)',
    grupo: 'Pagos',
    sePrueba: true,
    descripcion:
      'Cobro con tarjeta en el sitio. Preferido: Stripe Connect (lo liga Tavrix). Alternativa: su propia cuenta.',
    campos: [],
    necesita: ['secret_key', 'webhook_secret'],
    llaves: [
      {
        clave: 'secret_key',
        etiqueta: 'Secret key (cuenta propia)',
        ayuda: 'La llave secreta de Stripe: sk_live_… o, para hacer pruebas, sk_test_…',
      },
      {
        clave: 'webhook_secret',
        etiqueta: 'Signing secret del webhook (cuenta propia)',
        ayuda: 'Empieza con whsec_ y es el del endpoint que aparece abajo.',
      },
    ],
    webhooks: [
      {
        clave: 'stripe_propio',
        etiqueta: 'Endpoint (cuenta propia) — eventos checkout.session.completed y refund.failed',
      },
    ],
    ayuda:
      'Stripe Connect: Tavrix liga la cuenta (account_id) desde su consola; cuando esté ligada aparece aquí. Mientras, usa tu cuenta propia.',
  },
  {
    id: 'mercadopago',
    nombre: 'Mercado Pago (terminal)',
    grupo: 'Pagos',
    sePrueba: true,
    descripcion: 'Concilia los cobros de la terminal con las ventas (mp-sync).',
    campos: [],
    necesita: ['access_token'],
    llaves: [{ clave: 'access_token', etiqueta: 'Access token de producción' }],
  },
  {
    id: 'resend',
    nombre: 'Correo (Resend)',
    grupo: 'Correo y SMS',
    sePrueba: true,
    descripcion: 'Correos a clientes desde tu dominio. Sin esto se usa el remitente de Tavrix.',
    campos: [
      {
        clave: 'email_from',
        etiqueta: 'Remitente',
        tipo: 'email',
        ejemplo: 'hola@turestaurante.mx',
        ayuda: 'Debe ser de un dominio verificado en Resend.',
      },
      { clave: 'from_name', etiqueta: 'Nombre del remitente', tipo: 'text' },
      { clave: 'reply_to', etiqueta: 'Responder a', tipo: 'email' },
    ],
    necesita: ['email_from', 'api_key'],
    llaves: [{ clave: 'api_key', etiqueta: 'API key', ayuda: 'La API key de Resend: re_…' }],
  },
  {
    id: 'labsmobile',
    nombre: 'SMS (LabsMobile)',
    grupo: 'Correo y SMS',
    sePrueba: true,
    descripcion: 'Códigos de verificación y campañas por SMS.',
    campos: [
      { clave: 'username', etiqueta: 'Usuario (correo de la cuenta)', tipo: 'text' },
      { clave: 'sender', etiqueta: 'Remitente', tipo: 'text', ejemplo: 'MIRESTAU' },
      VERIFICAR_AL_REGISTRARSE,
    ],
    necesita: ['username', 'token'],
    llaves: [{ clave: 'token', etiqueta: 'Token de API' }],
  },
  {
    id: 'messagebird',
    nombre: 'SMS (MessageBird / Bird)',
    grupo: 'Correo y SMS',
    sePrueba: true,
    descripcion: 'Alternativa a LabsMobile.',
    campos: [{ clave: 'originator', etiqueta: 'Remitente', tipo: 'text' }, VERIFICAR_AL_REGISTRARSE],
    necesita: ['access_key'],
    llaves: [{ clave: 'access_key', etiqueta: 'Access key' }],
  },
  {
    id: 'meta_pixel',
    nombre: 'Meta Pixel',
    grupo: 'Marketing y redes',
    sePrueba: false,
    descripcion: 'Mide visitas y compras del sitio para tus anuncios de Facebook e Instagram.',
    campos: [{ clave: 'pixel_id', etiqueta: 'Pixel ID', tipo: 'id' }],
    necesita: ['pixel_id'],
    llaves: [],
  },
  {
    id: 'meta_capi',
    nombre: 'Meta Conversions API',
    grupo: 'Marketing y redes',
    sePrueba: true,
    descripcion: 'Manda las compras desde el servidor (más precisas que el pixel).',
    campos: [
      { clave: 'pixel_id', etiqueta: 'Pixel ID', tipo: 'id' },
      { clave: 'test_event_code', etiqueta: 'Test event code (solo para probar)', tipo: 'text' },
    ],
    necesita: ['pixel_id', 'access_token'],
    llaves: [{ clave: 'access_token', etiqueta: 'Access token' }],
  },
  {
    id: 'google_places',
    nombre: 'Google (reseñas)',
    grupo: 'Reseñas',
    sePrueba: true,
    descripcion: 'Muestra tus reseñas de Google en el sitio y el bot pide reseñas después del pedido.',
    campos: [
      {
        clave: 'place_id',
        etiqueta: 'Place ID',
        tipo: 'text',
        ayuda: 'Cómo encontrarlo: developers.google.com/maps/documentation/places/web-service/place-id',
      },
      { clave: 'review_url', etiqueta: 'Liga para dejar reseña (opcional)', tipo: 'url' },
    ],
    necesita: [],
    llaves: [],
  },
]
