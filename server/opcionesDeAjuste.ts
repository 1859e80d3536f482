interface OpcionDeAjuste {
  readonly nombre: string
  readonly defecto: string
  readonly ayuda: string
}

const opcion = (nombre: string, ayuda: string, defecto = 'none'): OpcionDeAjuste => ({
  nombre,
  ayuda,
  defecto,
})

/** The settings that `npm start -- --help` prints, by what they are for. */
export const opcionesDeAjuste: Readonly<Record<string, readonly OpcionDeAjuste[]>> = {
  'The server': [
    opcion(
      'SITIO',
      "public address, such as https://example.com; restaurants' addresses are its sub-domains",
      'this machine only',
    ),
    opcion(
      'OPERADOR',
      'e-mail address of who runs the platform, under /plataforma; he makes his password under /restablecer',
    ),
    opcion('PUERTO', 'port that everything is served on', '4000'),
    opcion('ANFITRION', 'address to listen on; 0.0.0.0 opens it to the network', '127.0.0.1'),
    opcion('DATOS', 'folder of the database, the files, the keys and the mail outbox', '.datos'),
    opcion('RESPALDOS', 'folder for the copies that npm run respaldo makes', '.respaldos'),
    opcion(
      'BASE_DE_DATOS',
      'PostgreSQL server to use, version 15 or newer: postgres://user:password@host:5432/database',
      'one of its own',
    ),
    opcion(
      'DEMO',
      'si or no: load the demo restaurants the first time; never with a public SITIO',
      'si on this machine only',
    ),
    opcion('CLAVE_DEMO', 'password of the demo accounts', 'made at the first start'),
    opcion('SUPABASE_DIR', 'project to serve: migrations, functions, seed', 'supabase'),
    opcion(
      'DESCARGAS',
      'folder with the installer of the cash-register app, served under /descargas/',
      '.instalador',
    ),
  ],
  Mail: [
    opcion(
      'CORREO_SERVIDOR',
      'mail server: smtp://user:password@host:587 or smtps://…:465',
      'none, mail stays in the outbox',
    ),
    opcion('CORREO_REMITENTE', 'sender of the mails', 'Tavrix <no-responder@ the domain of SITIO>'),
    opcion(
      'CORREO_CONFIRMAR',
      'si or no: new accounts confirm their e-mail address before they can be used',
      'si with a mail server',
    ),
    opcion('CORREO_LLAVE', 'key at Resend, for the promotions of restaurants that have no account there'),
    opcion('VITE_SOPORTE_EMAIL', 'where restaurants write for help', 'soporte@ the domain of SITIO'),
    opcion('VITE_SOPORTE_WHATSAPP', 'the same by WhatsApp, with the country code'),
  ],
  'Cards and messages': [
    opcion('STRIPE_LLAVE', 'secret key of the platform at Stripe, by which restaurants link their accounts'),
    opcion('STRIPE_FIRMA', 'signs the notices that Stripe sends to /functions/v1/stripe-webhook'),
    opcion('FCM_CUENTA', 'service account at Firebase in JSON, for notices on phones'),
  ],
  'Maps and weather': [
    opcion(
      'MAPA_URL',
      "finds addresses: a service that speaks Google's geocoding format",
      'none, guests show on a map where they live',
    ),
    opcion('MAPA_LLAVE', 'its key'),
    opcion(
      'VITE_MAPA_TESELAS',
      'pictures of the maps: https://…/{z}/{x}/{y}.png',
      'none, maps without streets',
    ),
    opcion('VITE_MAPA_CREDITOS', 'whom the maps name for them', '© OpenStreetMap'),
    opcion('VITE_MAPA_RUTAS', 'finds the way of a delivery by road'),
    opcion('VITE_CLIMA_URL', 'forecast for the reports'),
    opcion('VITE_CLIMA_HISTORICO_URL', 'past weather for the reports'),
  ],
  'Artificial intelligence and reviews': [
    opcion('IA_URL', 'whole address of a provider that speaks the chat completions format'),
    opcion('IA_LLAVE', 'its key'),
    opcion('IA_MODELO', 'its model'),
    opcion('RESENAS_LLAVE', "key of Google's places, for restaurants' reviews"),
  ],
  "Restaurants' own domains": [
    opcion(
      'DOMINIOS_DNS',
      'looks their records up: DNS over HTTPS that answers in JSON, such as https://dns.google/resolve',
    ),
    opcion('DOMINIOS_ENTRADA', 'where their visits arrive', "the restaurant's address"),
  ],
  Keys: [
    opcion('LLAVE_QZ', 'signs what browsers print', 'made at the first start'),
    opcion('VITE_CERTIFICADO_QZ', 'the certificate that belongs to it', 'made at the first start'),
    opcion(
      'LLAVE_INTEGRACIONES',
      "encrypts restaurants' keys for outside services",
      'made at the first start',
    ),
  ],
}

/** The outside services whose addresses can be set; some only by tests, which have them answered by themselves. */
export const direccionesDeServicios = [
  'CORREO_URL',
  'DOMINIOS_DNS',
  'DOMINIOS_ENTRADA',
  'FCM_URL',
  'IA_URL',
  'MAPA_URL',
  'MERCADOPAGO_URL',
  'META_URL',
  'RESENAS_URL',
  'SMS_URL',
  'STRIPE_URL',
] as const
