package main

import (
	"context"
	"log"
	"os/signal"
	"syscall"
	"time"
)

// A gate without network lets confirmed tickets pass for this long, then it calls the crew.
const offlineGrace = 20 * time.Minute

type Gate struct {
	ID       string
	lastSync time.Time
	tickets  map[string]bool
}

func (g *Gate) Admit(ticket string, now time.Time) (open bool, reason string) {
	if now.Sub(g.lastSync) > offlineGrace {
		return false, "offline for too long"
	}
	if !g.tickets[ticket] {
		return false, "unknown ticket"
	}
	delete(g.tickets, ticket) // 一张票只开一次门
	return true, ""
}

func main() {
	ctx, stop := signal.NotifyContext(context.Background(), syscall.SIGTERM)
	defer stop()
	gate := &Gate{ID: "g-101", lastSync: time.Now(), tickets: map[string]bool{}}
	log.Printf("gate %s is ready", gate.ID)
	<-ctx.Done()
}
