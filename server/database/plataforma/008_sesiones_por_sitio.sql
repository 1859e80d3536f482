-- The host of the page where a session is in use, whose browsers keep its keys: a domain that changes hands takes them along.
alter table auth.sessions add column tag text;
create index sessions_tag on auth.sessions (tag);
