-- The pages at which an account has been in use, by their host. Links in mails carry keys to the account: beside the
-- platform's own host they lead only where the keys have been before.
create table auth.sitios_conocidos (
  user_id uuid not null references auth.users on delete cascade,
  sitio text not null,
  vista_at timestamptz not null default now(),
  primary key (user_id, sitio)
);
